/** Shows the app server who is signed in: the host sets it, and no script of the page can read it. */
export const APP_SESSION_COOKIE = 'halcyr_session_id';
