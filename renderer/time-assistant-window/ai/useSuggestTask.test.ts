// @vitest-environment node
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { openPageOnSite, type PageOnSite } from '@shared/testing/page-on-site';
import { accountRecord } from '@shared/testing/records';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useSuggestTask } from './useSuggestTask';

const ASK = { path: '*/write-with-ai' };

let page: PageOnSite;
let at = Date.now();

beforeAll(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  page = await openPageOnSite();
});
beforeEach(async () => {
  // The tasks of the test before are old by now.
  vi.useFakeTimers({ toFake: ['Date'], now: (at += 600_000) });
  await page.begin();
  page.desktop.aiGetState.mockResolvedValue({ policy: 'on', enabled: true, accounts: {} });
  useTimeAssistantStore().timeline = { accountUuid: page.account.uuid } as DayTimeline;
});
afterAll(() => page.stop());

const suggestion = (id: string, windowTitle: string) => {
  const item = { appName: 'Planner', windowTitle, ms: 60_000 };
  return { id, guessSources: { items: [item], more: 0 } } as SuggestedLog;
};
const planning = suggestion('sug-1', 'Plan the week – Planner');

async function open() {
  const ai = useSuggestTask();
  await vi.waitFor(() => expect(page.desktop.aiGetState).toHaveBeenCalled());
  return ai;
}

it('finds the task that the windows name, and remembers it for its account', async () => {
  const { suggestTask, aiGuessFor, resultFor } = await open();
  const [[pick]] = await Promise.all([
    suggestTask(planning),
    suggestTask(suggestion('sug-2', 'x')),
  ]);
  expect(pick?.taskName).toBe('Plan the week');
  expect(aiGuessFor('sug-1')).toMatchObject({ source: 'ai', taskId: pick?.taskId });
  expect(resultFor('sug-2')).toEqual({ picks: [], none: true });
  expect(await page.control.requests({ path: '/tasks.json' })).toHaveLength(1);

  const accounts = useAccountStore();
  accounts.setCurrentAccount(accountRecord('b'), true);
  expect(aiGuessFor('sug-1')).toBeNull();
  accounts.setCurrentAccount(page.account, true);
  expect(aiGuessFor('sug-1')).not.toBeNull();
});

it('asks only where there is something to match', async () => {
  const { canSuggest, suggestTask } = await open();
  expect([planning, suggestion('sug-1', ''), null].map(canSuggest)).toEqual([true, false, false]);
  useTimeAssistantStore().timeline = { accountUuid: 'b' } as DayTimeline;
  expect(canSuggest(planning)).toBe(false);
  await expect(suggestTask(planning)).rejects.toMatchObject({ code: 'failed' });
});

it("shows no window titles to another account's site", async () => {
  const { suggestTask } = await open();
  const held = await page.control.fault({ path: '/tasks.json', fault: { instead: 'hold' } });
  const asked = suggestTask(planning);
  await page.control.waitForRequests({ path: '/tasks.json' });
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await held.release();
  await expect(asked).rejects.toMatchObject({ code: 'aborted' });
  expect(await page.control.requests(ASK)).toEqual([]);
});

it('says so when the answer is of no use, and keeps nothing', async () => {
  const { suggestTask, resultFor } = await open();
  const body = `data: ${JSON.stringify({ type: 'text-delta', delta: '{"picks":[{"id":"1e9"}]}' })}\n`;
  await page.control.fault({ ...ASK, fault: { answer: { body } } });
  const useless = suggestion('sug-3', 'Plan the week');
  await expect(suggestTask(useless)).rejects.toThrow("The AI didn't suggest anything usable.");
  expect(resultFor('sug-3')).toBeNull();
});
