import type { AccountRecord } from '@common/accounts/records';
import type { ApiReply } from '@common/requests/records';
import { performRequest } from '@main/accounts/requests/perform-request';
import { sendToOwnPages } from '@main/shared/registration';
import { beforeEach, expect, it, vi } from 'vitest';
import {
  checkSite,
  followData,
  forgetAccount,
  getState,
  session,
  takeReport,
} from './availability';

vi.mock('@main/accounts/requests/perform-request', () => ({ performRequest: vi.fn() }));
vi.mock('@main/accounts/session-manager', () => ({ sessionManager: {} }));
vi.mock('@main/shared/registration', () => ({ sendToOwnPages: vi.fn() }));
vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

const replies = (account: unknown) => (request: { url: string }) => {
  const body = request.url.includes('account.json') ? JSON.stringify({ account }) : '{}';
  return Promise.resolve({ status: 200, body } as ApiReply);
};
const answer = vi.mocked(performRequest);
const pushed = () =>
  vi.mocked(sendToOwnPages).mock.calls.map(([, state]) => (state as { accounts: object }).accounts);

beforeEach(() => {
  vi.clearAllMocks();
  forgetAccount('a');
  answer.mockImplementation(replies({ ai: { enabled: false } }) as never);
  followData({
    loadSettings: () => Promise.resolve(null),
    getAccount: () =>
      Promise.resolve({
        uuid: 'a',
        account: { installation: { apiEndPoint: 'https://acme.example' } },
      } as AccountRecord),
  });
});

it('asks a site once, for everybody who wants to know, and tells the pages', async () => {
  const [first, second] = await Promise.all([checkSite('a'), checkSite('a')]);
  expect([first, second, await checkSite('a')]).toEqual([true, true, false]);
  expect(answer.mock.calls.map(([{ url }]) => url)).toEqual([
    'https://acme.example/account.json?getPreferences=true',
    'https://acme.example/me.json',
    'https://acme.example/projects/api/v3/features.json',
  ]);
  await vi.waitFor(() =>
    expect(pushed().at(-1)).toMatchObject({
      a: { siteChecking: false, siteOff: true, siteOffReason: 'site-ai-off' },
    }),
  );
});

it('keeps the last verdict when the site can not be read later', async () => {
  await checkSite('a');
  answer.mockResolvedValue({ status: 0, body: '' } as ApiReply);
  expect(await checkSite('a', { force: true })).toBe(false);
  expect(session.account('a')).toMatchObject({ siteOff: true, siteChecking: false });
});

it('forgets a deleted account, also while its site answers', async () => {
  const check = checkSite('a');
  forgetAccount('a');
  expect(await check).toBe(false);
  expect((await getState()).accounts).toEqual({});
});

it('takes from pages what requests learned, and nothing else', () => {
  const report = (type: string) => takeReport({ accountUuid: 'a', type } as never);
  expect(['site', 'forbidden', 'forbidden', 'succeeded'].map(report)).toEqual([
    false,
    true,
    false,
    false,
  ]);
  expect([session.claimLimitCheck('a'), session.claimLimitCheck('a')]).toEqual([true, false]);
});
