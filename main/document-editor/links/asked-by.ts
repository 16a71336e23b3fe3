/**
 * Who asks when a link from outside leads to a question. Any page of a browser can follow links on
 * and on, so all of them together get one question at a time. No page of the app has this id.
 */
export const LINKS_FROM_OUTSIDE = 0;
