/**
 * For work that is pointless once it has been started anew, or called off: each call of the returned function
 * supersedes all earlier ones, and answers whether it is still the latest.
 */
export function createSupersede(): () => () => boolean {
  let latest = 0;
  return () => {
    const own = ++latest;
    return () => own === latest;
  };
}
