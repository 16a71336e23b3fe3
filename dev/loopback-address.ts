/*
 * The names of the local site lead nowhere but in the app. For a person's own browser every host
 * answers as "<host>.localhost" on a port of this computer, and the app's own links do as well.
 */

const APP_LINK_HOST = 'app-link.localhost';

/** An address of the site, or a text with such addresses, as the person's browser can use it. */
export function throughLoopback(text: string, port: number): string {
  return text
    .replace(/https:\/\/([\w.-]+\.example)(?![\w.-])/g, `http://$1.localhost:${port}`)
    .replace(/lumivane:\/\//g, `http://${APP_LINK_HOST}:${port}/`);
}

/** The site's own name of a host in the loopback form. */
export function siteHostOf(host: string): string {
  return host.replace(/\.localhost(:\d+)?$/, '');
}

/** The link for the app that such an address stands for. */
export function appLinkOf(host: string, path: string): string | undefined {
  if (host.replace(/:\d+$/, '') !== APP_LINK_HOST) return undefined;
  // Pages name their own host in it, as the browser sees it.
  return `lumivane://${path.slice(1).replace(/\.localhost(:|%3A)\d+/g, '')}`;
}
