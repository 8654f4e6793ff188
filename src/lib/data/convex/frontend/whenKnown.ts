/** The one argument of a query, which isn't asked before the value is known. */
export const whenKnown = (name: string, value: () => string | null | undefined) => () => {
  const known = value();
  return known ? { [name]: known } : null;
};
