import { startEngine, stopEngine } from '@dev/desktop/electron/core/engine';
import { usualUserAgent } from '@dev/desktop/electron/core/app/user-agent';
import { readSettings } from '@dev/desktop/settings';
import { ACME } from '@dev/site/testing';
import { app, BrowserWindow, type WebContents } from 'electron';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest';
import { answerApiRequest } from './requests/api-proxy';
import { attach } from './remember-me-script';
import { limitPermissionsOfAllSessions } from './permissions';
import { sessionManager } from './session-manager';
import { ACCOUNT, connectToSite, type ConnectedSite } from './testing';

const HOME_PAGE = `https://${ACME}/`;
const SIGN_IN = 'https://www.lumivane.example/launchpad/login?continue=%2F';

let site: ConnectedSite;

beforeAll(async () => {
  app.userAgentFallback = usualUserAgent(app.getName(), '3.1.9');
  limitPermissionsOfAllSessions(() => false);
  site = await connectToSite();
  startEngine({
    profile: path.join(site.home, 'profile'),
    locale: 'en-US',
    userAgent: app.userAgentFallback,
    headless: true,
    site: readSettings(process.env).site,
  });
});
beforeEach(() => site.control.reset());
afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});
afterAll(async () => {
  await stopEngine();
  await site.stop();
});

function openPage(accountUuid: string): WebContents {
  const session = sessionManager.getAccountSession(accountUuid);
  return new BrowserWindow({ webPreferences: { session } }).webContents;
}

it('keeps a sign-in in its account, and makes it last', async () => {
  const page = openPage(ACCOUNT);
  attach(page, {
    isAccountSession: (session) => sessionManager.isAccountSession(session),
    isInConnect: () => false,
    installationHosts: () => [],
  });
  const signedIn = new Promise<void>((resolve) => {
    sessionManager.watchForReauthentication(ACCOUNT, resolve, ACME);
  });
  await page.loadURL(SIGN_IN);
  await page.executeJavaScript(`
    document.querySelector('[name=email]').value = 'priya.raman@acme.example';
    document.querySelector('[name=password]').value = 'any';
    document.querySelector('form button').click();
  `);
  await signedIn;

  const [form] = await site.control.requests({ method: 'POST', path: '/launchpad/login' });
  expect(form?.body).toContain('rememberMe=true');
  expect(form?.headers['user-agent']).toMatch(
    /^Mozilla\S+ \([^)]+\) AppleWebKit\S+ \([^)]+\) Chrome\S+ Safari\S+ LumivaneDesktop\/[\d.]+ \(Linux\)$/,
  );
  const handOver = await site.control.requests({ path: '/launchpad/tokenauth' });
  expect(handOver.map(({ query }) => query.at(-1))).toEqual([['rememberMe', 'true']]);
  expect(await sessionManager.hasSessionCookie(ACCOUNT, ACME)).toBe(true);
  expect(await sessionManager.hasSessionCookie('somebody else', ACME)).toBe(false);
});

it('drops headers that keep pages out of the app, and grants only what the service needs', async () => {
  await site.signIn();
  const headers = { 'X-Frame-Options': 'DENY', 'content-security-policy': "default-src 'none'" };
  await site.control.fault({
    path: '/any.json',
    fault: { headers: { ...headers, 'X-Other': 'kept' } },
  });
  const page = openPage(ACCOUNT);
  await page.loadURL(HOME_PAGE);
  const seen = await page.executeJavaScript(`(async () => {
    const { headers } = await fetch('/any.json');
    const state = async (name) => (await navigator.permissions.query({ name })).state;
    return [
      ...['x-frame-options', 'content-security-policy', 'x-other'].map((name) => headers.get(name)),
      await state('notifications'), await state('geolocation'),
    ];
  })()`);
  expect(seen).toEqual([null, null, 'kept', 'granted', 'denied']);
});

it("forgets a cached list when the site's own page writes", async () => {
  await site.signIn();
  const read = { accountUuid: ACCOUNT, url: `${HOME_PAGE}projects/api/v3/projects.json` };
  const page = openPage(ACCOUNT);
  await page.loadURL(HOME_PAGE);
  await site.control.clearRequests();
  const sent = async () => (await site.control.requests({ path: '*/projects.json' })).length;

  await answerApiRequest(read);
  await page.executeJavaScript(`fetch('/tasklists.json').then(({ status }) => status)`);
  await answerApiRequest(read);
  expect(await sent()).toBe(1);
  await page.executeJavaScript(
    `fetch('/any.json', { method: 'POST' }).then(({ status }) => status)`,
  );
  await answerApiRequest(read);
  expect(await sent()).toBe(2);
});
