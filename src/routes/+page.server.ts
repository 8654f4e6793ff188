/** The home page reads what the shell has loaded. */
export const load = () => ({});
