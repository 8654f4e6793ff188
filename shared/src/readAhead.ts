/** Marks the request for a page that is only prepared; the window asks for the same one right after. */
export const READ_AHEAD_HEADER = 'x-read-ahead';
