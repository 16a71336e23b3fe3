import type { AccountRecord, AccountSite } from '@common/accounts/records';
import type { ShowAppPromptOptions } from '@main/shared/prompt';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createBrowserSignIn, DISMISSED } from './browser-sign-in';
import { resolveBrowserSignInConfig } from './config';

const SITE = 'https://acme.lumivane.example/';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A sign-in whose prompts wait in `shown`, and whose browser only notes what it opens. */
function setUp(given: Partial<Parameters<typeof createBrowserSignIn>[0]> = {}) {
  const shown: { title: string; unasked?: boolean; answer: (button: number) => void }[] = [];
  const opened: URL[] = [];
  const claim = { held: 0 };
  let answerToken: () => void = () => {};
  const installation = { id: 7, url: SITE, apiEndPoint: SITE, name: '', region: 'US', code: '' };
  const user = { id: 9, firstName: '', lastName: '', email: '', avatar: '' };

  const signIn = createBrowserSignIn({
    getConfig: () => ({
      ...resolveBrowserSignInConfig({ isPackaged: true, environment: {} }),
      available: true,
    }),
    openExternal: (url) => Promise.resolve(void opened.push(new URL(url))),
    claimScheme() {
      claim.held += 1;
      return Promise.resolve({ ok: true, release: () => (claim.held -= 1) });
    },
    prompt: ({ title, unasked, dismissWhen }: ShowAppPromptOptions) =>
      new Promise((resolve) => {
        const prompt = { title, unasked, answer: close };
        function close(button: number): void {
          if (shown.includes(prompt)) shown.splice(shown.indexOf(prompt), 1);
          resolve(button);
        }
        shown.push(prompt);
        void dismissWhen?.then(() => close(DISMISSED));
      }),
    postJson: () =>
      new Promise((resolve) => {
        const json = { access_token: 'access-token', installation, user };
        answerToken = () => resolve({ statusCode: 200, json });
      }),
    getAccounts: () => Promise.resolve([]),
    newAccountUuid: () => 'new',
    authenticate: () => Promise.resolve({ result: 'signed-in', error: null }),
    pruneDuplicateAuthCookies: () => Promise.resolve(0),
    buildAccountRecord: () =>
      Promise.resolve({ installation, user, EU: false } as unknown as AccountSite),
    discardSession: () => Promise.resolve(),
    deliverAccount: () => Promise.resolve(true),
    openInAppSignIn: () => {},
    focusApp: () => {},
    log: () => {},
    ...given,
  });

  return {
    signIn,
    shown,
    opened,
    claim,
    answerToken: () => answerToken(),
    /** The link that the browser hands back for the sign-in that was started last. */
    callback: () =>
      `lumivane://auth?code=the-code&state=${opened.at(-1)?.searchParams.get('state')}`,
    async answer(button: number) {
      shown[0]?.answer(button);
      await vi.advanceTimersByTimeAsync(0);
    },
  };
}

it('stops waiting after ten minutes, and tells a late callback so', async () => {
  const { signIn, shown, claim, callback, answer } = setUp();
  await signIn.start();
  await vi.advanceTimersByTimeAsync(599_999);
  expect(shown).toMatchObject([{ title: 'Finish signing in in your browser' }]);
  expect(claim.held).toBe(1);

  await vi.advanceTimersByTimeAsync(1);
  const expired = { title: 'The browser sign-in timed out', unasked: true };
  expect(shown).toMatchObject([expired]);
  expect(claim.held).toBe(0);
  await answer(2);
  expect(await signIn.handleCallback(callback())).toBe('expired');
  expect(await signIn.handleCallback(callback())).toBe('expired');
  await vi.advanceTimersByTimeAsync(0);
  expect(shown).toMatchObject([expired]);

  // Who begins anew isn't asked any more what to do about the last one.
  await signIn.start();
  expect(shown).toMatchObject([{ title: 'Finish signing in in your browser' }]);
});

it('starts once for two presses while the system is still asked for its links', async () => {
  const { signIn, shown, opened } = setUp();
  await Promise.all([signIn.start(), signIn.start()]);
  expect([opened.length, shown.length]).toEqual([1, 1]);
});

it('opens the same page again while it waits', async () => {
  const { signIn, shown, opened, answer } = setUp();
  await signIn.start();
  expect(await signIn.start()).toEqual({ started: false, reason: 'already-pending' });
  await answer(0);
  expect(new Set(opened.map(String)).size).toBe(1);
  expect([opened.length, shown.length]).toEqual([3, 1]);
});

it('begins anew when the computer has slept too long for the page in the browser', async () => {
  const { signIn, shown, opened, claim, callback, answer, answerToken } = setUp();
  await signIn.start();
  vi.setSystemTime(Date.now() + 3_600_000);
  await answer(0);
  expect(new Set(opened.map(String)).size).toBe(2);
  expect([shown.length, claim.held]).toEqual([1, 1]);
  const finished = signIn.handleCallback(callback());
  answerToken();
  expect(await finished).toBe('signed-in');
});

it('finishes one sign-in at a time, and each once', async () => {
  const { signIn, shown, callback, answerToken } = setUp();
  await signIn.start();
  const finished = signIn.handleCallback(callback());
  expect(await signIn.start()).toEqual({ started: false, reason: 'completing' });
  expect(await signIn.handleCallback(callback())).toBe('replayed');
  expect(shown).toEqual([]);

  answerToken();
  expect(await finished).toBe('signed-in');
  expect(await signIn.handleCallback(callback())).toBe('replayed');
  expect(shown).toMatchObject([{ title: 'That sign-in has already been used' }]);
});

it.each([
  { who: 'somebody new', stored: [], discarded: ['new'] },
  {
    who: 'somebody with an account',
    stored: [{ uuid: 'stored', legacyUuid: '7_9' }],
    discarded: [],
  },
])('ends the sessions $discarded when the site refuses $who', async ({ stored, discarded }) => {
  const ended: string[] = [];
  const { signIn, callback, answerToken } = setUp({
    getAccounts: () => Promise.resolve(stored as AccountRecord[]),
    authenticate: () => Promise.resolve({ result: 'refused', error: 'access_denied' }),
    discardSession: (uuid) => Promise.resolve(void ended.push(uuid)),
  });
  await signIn.start();
  const finished = signIn.handleCallback(callback());
  answerToken();
  expect(await finished).toBe('authenticate-refused');
  expect(ended).toEqual(discarded);
});

it.each([
  { button: 1, outcome: 'handed-off', told: [] },
  { button: 2, outcome: 'cancelled', told: [{ title: 'That sign-in was cancelled' }] },
])('ignores the callback of a sign-in that was $outcome', async ({ button, outcome, told }) => {
  const { signIn, shown, claim, callback, answer } = setUp();
  await signIn.start();
  await answer(button);
  expect(claim.held).toBe(0);
  expect(await signIn.handleCallback(callback())).toBe(outcome);
  expect(shown).toMatchObject(told);
});

it('goes on waiting after an answer to another sign-in, until the person says otherwise', async () => {
  const { signIn, shown, claim, callback, answer, answerToken } = setUp();
  await signIn.start();
  await signIn.handleCallback('lumivane://auth?code=foreign&state=of-somebody-else');
  await vi.advanceTimersByTimeAsync(0);
  expect([shown.length, claim.held]).toEqual([1, 1]);
  await answer(0);
  const finished = signIn.handleCallback(callback());
  await vi.advanceTimersByTimeAsync(0);
  answerToken();
  expect(await finished).toBe('signed-in');
});
