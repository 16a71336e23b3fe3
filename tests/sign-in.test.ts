import type { AccountRecord } from '@common/accounts/records';
import type { PageBridge } from '@common/bridge/page-bridge';
import { launchDesktop, type Desktop } from '@dev/desktop/driver';
import { createSignedInHome } from '@dev/profile/signed-in-home';
import type { Fault } from '@dev/site/faults/rules';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { openPlainPage } from './plain-page';
import { answerPrompt, waitForPrompt } from './prompts';
import { shareApp } from './share-app';

/** In the pages, where the functions given to `evaluate` run. */
declare const window: { desktop: PageBridge };

const PRIYA = 'priya.raman@acme.example';
const JONAS = 'jonas.weber@acme.example';

const SIGN_IN_PAGE = 'https://www.lumivane.example/launchpad/login?continue=%2F';

let site: TestSite;
let app: Desktop;

const TEST_MODE: NodeJS.ProcessEnv = { LV_BROWSER_SIGN_IN_TEST: '1' };

async function launch({
  withBrowser = true,
  trustsSite = true,
  environment = TEST_MODE,
} = {}): Promise<void> {
  const clientId = withBrowser ? 'c0ffee'.repeat(7).slice(0, 40) : '';
  app = await launchDesktop({
    site: { ...site.site.endpoint, ...(!trustsSite && { keyHash: 'another' }) },
    environment: { ...environment, LV_DESKTOP_AUTH_CLIENT_ID: clientId },
  });
  // It takes the keyboard when it comes.
  await app.waitForWindow('tab-window');
}

beforeAll(async () => {
  site = await startTestSite();
});
afterAll(() => site?.stop());
beforeEach(() => site.control.clearRequests());
afterEach(async () => {
  await site.control.clearFaults();
  await site.control.clockOffset(0);
});

async function accounts(): Promise<AccountRecord[]> {
  return (await openPlainPage(app)).evaluate(() => window.desktop.dbGetAccounts());
}

const emails = async (): Promise<string[]> =>
  (await accounts()).map(({ account }) => account.user.email);

/** Answers by the keyboard alone; a prompt that appears has it. */
async function pressInPrompt(title: string, ...keys: string[]): Promise<void> {
  await waitForPrompt(app, title);
  await app.waitFor('the keyboard', async () => (await app.window('app-prompt'))?.focused);
  for (const key of keys) await app.press('app-prompt', key);
}

/** Asks for a new account, and answers the address that the app opens in the browser. */
async function startInBrowser(): Promise<string> {
  const opened = async () =>
    (await app.shell.read()).filter((one) => one.action === 'openExternal');
  const before = (await opened()).length;
  await (await openPlainPage(app)).evaluate(() => window.desktop.openAddAccountWindow());
  return app.waitFor('the browser', async () => (await opened())[before]?.target);
}

/** What the person does in the browser; answers the link that it hands to the system. */
async function useBrowser(
  address: string,
  { email = PRIYA, answer = 'allow' } = {},
): Promise<string> {
  const { host, search } = new URL(address);
  const submit = (path: string, fields: Record<string, string>, cookie = '') =>
    site.visitor(host, { Cookie: cookie }).send('POST', path + search, {
      body: new URLSearchParams(fields).toString(),
      contentType: 'application/x-www-form-urlencoded',
    });
  const login = await submit('/launchpad/login', { email, password: 'any' });
  const cookie = login.headers['set-cookie']?.[0]?.split(';')[0];
  const installation = String(site.world.installationAt(ACME)?.id);
  const decided = await submit('/launchpad/consent', { site: installation, answer }, cookie);
  return decided.headers.location ?? '';
}

const deliver = (link: string): Promise<void> => app.controls.secondLaunch(['lumivane', link]);

/** The service's page in the dialog. */
async function openDialog(): Promise<Page> {
  await (await openPlainPage(app)).evaluate(() => window.desktop.openAddAccountWindow());
  return app.waitForWindow(SIGN_IN_PAGE);
}

async function fillIn(page: Page, fields: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(fields)) await page.fill(`[name=${name}]`, value);
  await page.locator('form button').first().click();
}

const untilDialogIsGone = (): Promise<boolean> =>
  app.waitFor('the end of the dialog', async () => !(await app.window('add-account-window')));

describe('in the browser', () => {
  shareApp(
    () => launch(),
    () => app?.kill(),
  );

  it('adds an account once, and renews it when the person signs in again', async () => {
    const link = await useBrowser(await startInBrowser());
    await deliver(link);
    const [first] = await app.waitFor('the account', async () => {
      const stored = await accounts();
      return stored.length > 0 && stored;
    });
    expect(first?.account).toMatchObject({
      installation: { name: 'Acme Studio', url: `https://${ACME}/` },
      user: { email: PRIYA },
    });
    await expect.poll(() => app.window('app-prompt')).toBeUndefined();

    await deliver(link);
    await answerPrompt(app, 'That sign-in has already been used', 'Close');

    // The site's own pages get through where requests don't.
    await site.control.changeRecord(ACME, 'people', Number(first?.account.user.id), {
      lastName: 'Osei',
    });
    await site.control.fault({ path: '/me.json', times: 2, fault: { answer: { status: 503 } } });
    const renewal = await useBrowser(await startInBrowser());
    await site.control.clearRequests();
    await deliver(renewal);
    await app.waitFor('the new name', async () => {
      const [renewed] = await accounts();
      return renewed?.account.user.lastName === 'Osei';
    });
    // Live updates had ended with the former session.
    await app.waitFor('the live updates', async () => {
      const profiles = await site.control.requests({ path: '/me.json' });
      return profiles.some(({ query }) => new Map(query).has('includeAuth'));
    });
    expect((await accounts()).map(({ uuid }) => uuid)).toEqual([first?.uuid]);
  });

  it.each<{
    name: string;
    email?: string;
    answer?: string;
    clockOffset?: number;
    fault?: { path: string; fault: Fault };
    title: string;
  }>([
    {
      name: 'the person says no',
      answer: 'deny',
      title: 'Sign-in was cancelled in the browser',
    },
    {
      name: 'the code comes too late',
      clockOffset: 11 * 60_000,
      title: 'That sign-in has expired',
    },
    {
      name: 'the service does not know the app',
      fault: {
        path: '/launchpad/v1/token.json',
        fault: { answer: { status: 401, body: { error: 'invalid_client' } } },
      },
      title: "Browser sign-in isn't working in this version",
    },
    {
      name: 'the service names a foreign site',
      fault: {
        path: '/launchpad/v1/token.json',
        fault: { merge: { installation: { url: 'https://127.0.0.1/' } } },
      },
      title: "Lumivane sent back a site this app can't use",
    },
    {
      name: 'the site opens no session',
      fault: {
        path: '/launchpad/v1/authenticate',
        fault: {
          answer: { status: 302, headers: { Location: '/launchpad/login?error=access_denied' } },
        },
      },
      title: "Lumivane won't open a session for this app yet",
    },
    {
      name: 'the site leaves an older session in place',
      email: PRIYA,
      fault: { path: '/launchpad/v1/authenticate', fault: { dropHeaders: ['set-cookie'] } },
      title: "Couldn't finish signing in",
    },
    {
      name: 'the site signs somebody else in',
      fault: { path: '/me.json', fault: { merge: { person: { id: '999' } } } },
      title: "Lumivane sent back a site this app can't use",
    },
  ])('adds nothing when $name', async ({ email = JONAS, answer, clockOffset, fault, title }) => {
    const before = await emails();
    const link = await useBrowser(await startInBrowser(), { email, answer });
    if (clockOffset) await site.control.clockOffset(clockOffset);
    if (fault) await site.control.fault(fault);
    await deliver(link);
    await answerPrompt(app, title, 'Close');
    expect(await emails()).toEqual(before);
  });

  it('goes over to another account once nobody types any more', async () => {
    const before = await emails();
    const link = await useBrowser(await startInBrowser(), { email: JONAS });
    const page = await openPlainPage(app);
    const write = () => app.press('quick-log-time-window', 'a');
    await write();
    await deliver(link);
    // For longer than signing in takes, and on while the test looks.
    const end = Date.now() + 2000;
    let isLooking = true;
    const writing = (async () => {
      while (isLooking) await write();
    })();
    await expect.poll(() => Date.now() > end).toBe(true);
    const stored = await page.evaluate(() => window.desktop.dbGetAccounts());
    const keyboardPage = await app.keyboardPage();
    isLooking = false;
    await writing;
    expect(stored).toHaveLength(before.length);
    expect(keyboardPage).toBe('quick-log-time-window');
    await app.waitFor('the account', async () => (await emails()).includes(JONAS));
  });

  it('lets the person go on after a foreign callback, sign in in the app or give up, by keyboard', async () => {
    await startInBrowser();
    await deliver(`lumivane://auth?code=somebodys-code&state=${'x'.repeat(43)}`);
    // It comes by itself, so no button has the focus. "Keep waiting" is the first.
    await pressInPrompt("That isn't the sign-in this app is waiting for", 'Tab', 'Enter');
    expect(await site.control.requests({ path: '/launchpad/v1/token.json' })).toEqual([]);
    // Before the focused button stands "Sign in here instead".
    await pressInPrompt('Finish signing in in your browser', 'Shift+Tab', 'Enter');

    const shell = await app.waitForWindow('add-account-window');
    expect(await app.window('add-account-window')).toMatchObject({ modal: true });
    await app.click(
      'add-account-window',
      shell.getByRole('button', { name: 'Sign in with your browser' }),
    );
    await pressInPrompt('Finish signing in in your browser', 'Escape');
    await app.waitFor('the end of the prompt', async () => !(await app.window('app-prompt')));
    expect(await app.window('add-account-window')).toBeUndefined();
  });
});

describe('in the app', () => {
  shareApp(
    () => launch({ withBrowser: false }),
    () => app?.kill(),
  );

  it('adds an account from a window of the company, and renews it from the form', async () => {
    const signIn = await openDialog();
    const target = 'https://partner.example/';
    await signIn.evaluate((address) => void open(address), target);
    await app.waitFor('the browser', async () =>
      (await app.shell.read()).some((one) => one.target === target),
    );
    const companyPage =
      'https://id.partner.example/saml/login?RelayState=https://saml.lumivane.example/acs';
    await signIn.evaluate((address) => void open(address), companyPage);
    const company = await app.waitForWindow(companyPage);
    const above = (await app.controls.listWindows()).findLast(({ visible }) => visible);
    expect(above?.url).toBe(companyPage);
    await fillIn(company, { email: PRIYA });
    await untilDialogIsGone();
    const [first] = await app.waitFor('the account', async () => {
      const stored = await accounts();
      return stored.length > 0 && stored;
    });
    expect(first?.account.user.email).toBe(PRIYA);

    await fillIn(await openDialog(), { email: PRIYA, password: 'any' });
    await untilDialogIsGone();
    await app.waitFor('the new session', async () => {
      const stored = await accounts();
      return stored.length === 1 && stored[0]?.uuid !== first?.uuid;
    });
  });

  it('says so when it can not read whose account it is', async () => {
    const before = await emails();
    await site.control.fault({ path: '/me.json', fault: { merge: { person: { id: null } } } });
    await fillIn(await openDialog(), { email: JONAS, password: 'any' });
    await app.dialogs.answerNext({ kind: 'message', button: 'OK' });
    const [told] = await app.waitFor('the message', async () => {
      const shown = await app.dialogs.read();
      return shown.length > 0 && shown;
    });
    const message = `Signed in to ${ACME}, but the account details could not be read.`;
    expect(told?.options).toMatchObject({ message });
    expect(await app.window('add-account-window')).toBeUndefined();
    expect(await emails()).toEqual(before);
  });
});

it('lets its dialog stand over a window that is always on top, which is so again after it', async () => {
  const settings = {
    _id: 'settings',
    type: 'settings' as const,
    appMode: 'timer',
    stayOnTop: true,
  };
  const home = await createSignedInHome(site, { documents: () => [settings] });
  try {
    app = await launchDesktop({ ...home.options, environment: { LV_DESKTOP_AUTH_CLIENT_ID: '' } });
    await app.waitForWindow('index');
    const isOnTop = async () => (await app.window('index'))?.alwaysOnTop;
    await expect.poll(isOnTop).toBe(true);
    await expect.poll(() => app.shortcuts.read()).not.toEqual([]);
    const signIn = await openDialog();
    expect(await isOnTop()).toBe(false);
    await fillIn(signIn, { email: JONAS, password: 'any' });
    await untilDialogIsGone();
    await expect.poll(isOnTop).toBe(true);
  } finally {
    await app.kill();
    await home.remove();
  }
});

it.runIf(process.platform === 'linux')(
  'gets its links on a system where no installer has left a desktop file',
  async () => {
    const environment = { LV_DOCUMENT_EDITOR_REGISTER_DEV: '1', LV_DOCUMENT_EDITOR: '0' };
    await launch({ environment: { ...environment, XDG_DATA_HOME: '' } });
    try {
      // Electron's own operation looks for that file.
      await app.controls.refuseSchemeClaims(true);
      // Otherwise the first sign-in ends the app, which starts again with the editor.
      const chosen = { lumivane: true, timer: true, documentEditor: false };
      const page = await openPlainPage(app);
      await page.evaluate((apps) => window.desktop.setAppSelection(apps), chosen);
      await deliver(await useBrowser(await startInBrowser()));
      await expect.poll(emails).toEqual([PRIYA]);
    } finally {
      await app.kill();
    }
  },
);

it('tells nothing to a service whose certificate is wrong, and says so on both roads', async () => {
  await launch({ trustsSite: false });
  try {
    await deliver(await useBrowser(await startInBrowser()));
    await answerPrompt(app, "Couldn't reach Lumivane", 'Sign in in the app');
    expect(await site.control.requests({ path: '/launchpad/v1/token.json' })).toEqual([]);
    const shell = await app.waitForWindow('add-account-window');
    await shell.getByText("Couldn't load the sign-in page").waitFor();
  } finally {
    await app.kill();
  }
});
