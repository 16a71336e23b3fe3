import type { AccountRecord } from '@common/accounts/records';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME, BETA } from '@dev/site/testing';
import { app, BrowserWindow, session } from 'electron';
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { answerApiRequest } from './requests/api-proxy';
import { performRequest } from './requests/perform-request';
import { SessionManager, sessionManager } from './session-manager';
import { connectToSite, type ConnectedSite } from './testing';

let site: ConnectedSite;

beforeAll(async () => {
  site = await connectToSite();
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
});
afterAll(() => site.stop());

describe('an account of an older version', () => {
  const uuid = 'older';
  const person = () => {
    const found = site.world.installationAt(ACME)?.people.find((one) => one.email === MAIN_EMAIL);
    if (!found) throw new Error('The site has lost its main person');
    return found;
  };
  const record = (access_token: string): AccountRecord => {
    const address = `https://${ACME}/`;
    const site = { id: 1, name: 'Acme', url: address, apiEndPoint: address, code: 'acme' };
    const user = { id: 1, firstName: 'Nora', lastName: 'L', email: MAIN_EMAIL, avatar: '' };
    const account = { installation: { ...site, region: 'US' as const }, user, EU: false };
    return { _id: uuid, uuid, account: { ...account, access_token } };
  };
  const sentTokens = async (): Promise<unknown[]> =>
    (await site.control.requests({})).map(({ headers }) => headers.authorization);

  beforeEach(() => sessionManager.clearAccountCookies(uuid));

  it('gets a session from its token, which is not used again', async () => {
    const { code: bearer } = site.world.signIns.issueCode('access-token', person());
    const request = { accountUuid: uuid, url: `https://${ACME}/account.json`, bearer };
    expect((await answerApiRequest(request)).status).toBe(200);
    expect(await sessionManager.ensureAccountSession(record(bearer))).toBe(true);
    expect((await answerApiRequest(request)).status).toBe(200);
    expect(await sessionManager.ensureAccountSession(record(bearer))).toBe(true);
    expect(await sentTokens()).toEqual([`Bearer ${bearer}`, `Bearer ${bearer}`, undefined]);
  });

  it('has none when the site accepts the token and sets no cookie', async () => {
    const { code } = site.world.signIns.issueCode('access-token', person());
    await site.control.fault({ path: '/me.json', fault: { dropHeaders: ['set-cookie'] } });
    expect(await sessionManager.ensureAccountSession(record(code))).toBe(false);
  });

  it('takes over the sign-in that the default session holds, and only that', async () => {
    const { cookies } = session.defaultSession;
    const url = `https://${ACME}/`;
    await cookies.set({ url, name: 'lv-auth', value: 'live', httpOnly: true, secure: true });
    await cookies.set({ url, name: 'theme', value: 'dark' });
    await cookies.set({ url: `https://${BETA}/`, name: 'lv-auth', value: 'other', httpOnly: true });
    expect(await sessionManager.ensureAccountSession(record(''))).toBe(true);
    const adopted = await sessionManager.getAccountCookies(uuid);
    expect(adopted.map(({ value, hostOnly }) => [value, hostOnly])).toEqual([['live', true]]);
  });
});

it('is signed in for its first request with the cookies of an older version', async () => {
  const { session: signedIn } = await site.control.signIn(ACME, MAIN_EMAIL);
  const cookies = { legacy: [{ name: 'lv-auth', value: signedIn.token, path: '/' }] };
  writeFileSync(path.join(site.home, 'account-cookies.json'), JSON.stringify(cookies));
  const manager = new SessionManager(site.home);
  const installation = { url: `https://${ACME}/` };
  manager.readAccountsWith(async (uuid) => ({ uuid, account: { installation } }) as AccountRecord);
  vi.spyOn(sessionManager, 'takeOverLegacySession').mockImplementation((uuid) =>
    manager.takeOverLegacySession(uuid),
  );
  const profile = `https://${ACME}/me.json`;
  const replies = await Promise.all(
    // The first one goes elsewhere: the session still belongs to the account's own site.
    [`https://${BETA}/me.json`, profile, profile].map((url) =>
      performRequest({ accountUuid: 'legacy', url }),
    ),
  );
  expect(replies.map(({ status }) => status)).toEqual([401, 200, 200]);
});

it('ends the session of a former account id once its last page has gone', async () => {
  await site.signIn('former');
  const partition = 'persist:account_former';
  const window = new BrowserWindow({ show: false, webPreferences: { partition } });
  const ending = sessionManager.endFormerSession('former');
  await new Promise(setImmediate);
  expect(await sessionManager.hasSessionCookie('former', ACME)).toBe(true);
  window.destroy();
  await ending;
  expect(await sessionManager.hasSessionCookie('former', ACME)).toBe(false);
});

it('removes from the disk what is signed in without an account, but for what is in use', async () => {
  const folder = path.join(app.getPath('sessionData'), 'Partitions');
  const names = ['account_stored', 'account_former', 'account_used', 'account_a%20b', 'other'];
  for (const name of names) mkdirSync(path.join(folder, name), { recursive: true });
  const file = path.join(site.home, 'account-cookies.json');
  const cookies = [{ name: 'lv-auth', value: '1' }];
  writeFileSync(file, JSON.stringify({ Stored: cookies, former: cookies }));

  const manager = new SessionManager(site.home);
  manager.getAccountSession('Used');
  // As when the database is lost, and yet to be put back.
  await manager.removeOrphanedSessions([]);
  await manager.removeOrphanedSessions([{ uuid: 'Stored' }, {}] as AccountRecord[]);
  expect(readdirSync(folder)).toEqual(expect.arrayContaining(names));
  await manager.removeOrphanedSessions([{ uuid: 'Stored' } as AccountRecord]);
  expect(readdirSync(folder).sort()).toEqual(
    names.filter((name) => name !== 'account_former').sort(),
  );
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ Stored: cookies });
});

it('drops a domain-wide session cookie only beside one of the host itself', async () => {
  const { cookies } = sessionManager.getAccountSession('twice');
  const url = `https://${ACME}/`;
  const wide = { url, name: 'lv-auth', domain: ACME, value: 'wide', secure: true };
  await cookies.set(wide);
  expect(await sessionManager.pruneDuplicateAuthCookies('twice', ACME)).toBe(0);
  await cookies.set({ url, name: 'lv-auth', value: 'own', secure: true });
  expect(await sessionManager.pruneDuplicateAuthCookies('twice', ACME)).toBe(1);
  const left = await sessionManager.getAccountCookies('twice');
  expect(left.map(({ value }) => value)).toEqual(['own']);
});

it('moves the cookie file of older versions account by account, then deletes it', async () => {
  const file = path.join(site.home, 'account-cookies.json');
  const cookie = (value: string) => ({ name: 'lv-auth', value, path: '/', domain: 'ignored' });
  const accounts = { one: [cookie('1')], two: [cookie('2')], removed: [cookie('3')] };
  writeFileSync(file, JSON.stringify(accounts));
  const manager = new SessionManager(site.home);

  expect(await manager.migrateLegacyCookieStore('three', ACME)).toBe(false);
  expect(await manager.destroyAccountSession('removed')).toBe(true);
  const { cookies } = manager.getAccountSession('one');
  for (const step of ['set', 'flushStore'] as const) {
    vi.spyOn(cookies, step).mockRejectedValueOnce(new Error('The app quits'));
    expect(await manager.migrateLegacyCookieStore('one', ACME), step).toBe(false);
    await manager.clearAccountCookies('one');
  }
  expect(Object.keys(JSON.parse(readFileSync(file, 'utf8')) as object)).toEqual(['one', 'two']);

  expect(await manager.migrateLegacyCookieStore('one', ACME)).toBe(true);
  expect(await manager.getAccountCookies('one')).toMatchObject([
    { value: '1', domain: ACME, secure: true, httpOnly: true },
  ]);
  expect(Object.keys(JSON.parse(readFileSync(file, 'utf8')) as object)).toEqual(['two']);
  await site.signIn('two');
  expect(await manager.migrateLegacyCookieStore('two', ACME)).toBe(false);
  expect(existsSync(file)).toBe(false);
});
