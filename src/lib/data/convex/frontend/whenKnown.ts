/** The one argument of a query, which isn't asked before the value is known. */
export const whenKnown =
  <Name extends string>(name: Name, value: () => string | null | undefined) =>
  (): Record<Name, string> | null => {
    const known = value();
    return known ? ({ [name]: known } as Record<Name, string>) : null;
  };
