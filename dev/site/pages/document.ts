import type { SiteReply } from '../routes';
import { html, type Markup } from './html';

/** A whole page with the service's look and script. */
export function document(page: {
  title: string;
  body: Markup;
  status?: number;
  headers?: SiteReply['headers'];
  /** Pages of other companies send no rules of their own. */
  isOutside?: boolean;
}): SiteReply {
  const text = html`<!doctype html>
    <html lang="en">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${page.title}</title>
        <link rel="icon" href="/favicon.ico" type="image/svg+xml" />
        <link rel="stylesheet" href="/app/assets/site.css" />
        <script src="/app/assets/site.js" defer></script>
      </head>
      <body>
        ${page.body}
      </body>
    </html>`.text;
  return {
    status: page.status,
    headers: {
      'Content-Type': 'text/html; charset=utf-8',
      ...(!page.isOutside && PROTECTION),
      ...page.headers,
    },
    body: text,
  };
}

/** What the hosted service sends with its pages: nobody else may frame them. */
const PROTECTION = {
  'Cache-Control': 'no-store',
  'Content-Security-Policy':
    "default-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' https: data: blob:; " +
    "connect-src 'self' https: wss:; frame-ancestors 'self'",
  'X-Frame-Options': 'SAMEORIGIN',
  'Cross-Origin-Opener-Policy': 'same-origin-allow-popups',
  'Cross-Origin-Resource-Policy': 'same-site',
};

export function redirect(address: string, headers: SiteReply['headers'] = {}): SiteReply {
  return { status: 302, headers: { Location: address, ...headers } };
}

export function formFields(body: Buffer): URLSearchParams {
  return new URLSearchParams(body.toString('utf8'));
}
