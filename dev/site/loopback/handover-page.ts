import { html } from '../pages/html';
import type { SiteReply } from '../routes';

/** What the browser shows after it has given a link to the app, as a system would silently. */
export function handoverPage(isTaken: boolean): SiteReply {
  const [heading, words] = isTaken
    ? ['Lumivane Desktop takes it from here', 'You can close this page.']
    : ['Lumivane Desktop doesn’t run', 'Start it, then try again.'];
  return {
    headers: { 'Content-Type': 'text/html; charset=utf-8' },
    body: html`<!doctype html>
      <meta charset="utf-8" />
      <meta name="color-scheme" content="light dark" />
      <!-- An icon of its own, or the browser asks for one under the address of the link. -->
      <link rel="icon" href="data:," />
      <title>${heading}</title>
      <style>
        body {
          font: 16px/1.5 system-ui;
          max-width: 32em;
          margin: 20vh auto;
          padding: 0 24px;
        }
      </style>
      <h1>${heading}</h1>
      <p>${words}</p>`.text,
  };
}
