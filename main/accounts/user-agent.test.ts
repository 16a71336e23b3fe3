import type { WebContents } from 'electron';
import { EventEmitter } from 'node:events';
import { expect, it } from 'vitest';
import { follow, getAgents, governPopups, withoutShellTokens } from './user-agent';

const GOOGLE = 'https://accounts.google.com/signin';
const SITE = 'https://acme.lumivane.example/';

/** The part of a page that its agent depends on. */
function pageOf(): WebContents {
  let agent = '';
  const page = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    getUserAgent: () => agent,
    setUserAgent: (text: string) => (agent = text),
  });
  return page as unknown as WebContents;
}

it('is the browser’s own without the names that the shell adds', () => {
  const shell =
    'Mozilla/5.0 (X) LumivaneDesktop/3.1.9-beta.1 Chrome/150.0 Electron/45.8.3 Safari/5';
  expect(withoutShellTokens(shell, 'Lumivane Desktop')).toBe(
    'Mozilla/5.0 (X) Chrome/150.0 Safari/5',
  );
});

it('is plain on Google’s account pages alone, also in pop-ups of pop-ups', () => {
  const { clean, tagged } = getAgents();
  const [page, popup, inner] = [pageOf(), pageOf(), pageOf()];
  follow(page);
  governPopups(page);
  page.emit('did-create-window', { webContents: popup }, { url: SITE });
  popup.emit('did-create-window', { webContents: inner }, { url: GOOGLE });
  expect([popup, inner].map((one) => one.getUserAgent())).toEqual([tagged, clean]);

  for (const one of [page, popup, inner]) {
    one.emit('did-start-navigation', { url: GOOGLE, isMainFrame: true });
    one.emit('did-start-navigation', { url: SITE, isMainFrame: false });
    expect(one.getUserAgent()).toBe(clean);
    one.emit('did-start-navigation', { url: SITE, isMainFrame: true });
    expect(one.getUserAgent()).toBe(tagged);
  }
});
