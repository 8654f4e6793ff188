/** Pages that are still to come. Whatever leads to one stays hidden until it stands. */
export const hasEnvironmentPage: boolean = false;
