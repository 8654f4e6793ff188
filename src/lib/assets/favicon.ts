import mark from './favicon.svg?inline';

/** The application's mark, as a picture's address that needs no request. */
export const favicon = mark;
