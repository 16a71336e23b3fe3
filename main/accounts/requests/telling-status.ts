import { isWebPage } from '@common/requests/is-web-page';

/** They say something of what was asked for: that it is gone, say, or that somebody else has changed it. */
const TELLING = [403, 404, 409, 410];
/** What the newer part of the service answers is never a web page. */
const NEWER = '/projects/api/v3/';

/**
 * The status of an answer. What stands between the app and the service, such as a company's filter, also says
 * "not found", with a page of its own, and a timer would be taken for deleted: that is no more than "unavailable".
 */
export function tellingStatus(
  status: number,
  { url, body }: { url: string; body: string },
): number {
  const isForeign = TELLING.includes(status) && url.includes(NEWER) && isWebPage(body);
  return isForeign ? 503 : status;
}
