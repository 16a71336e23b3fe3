import type { RangeActivity } from '@common/time-assistant/records/activity';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import { useActivityDescription } from './useActivityDescription';

afterEach(() => vi.useRealTimers());

it('sends what was recorded for one account to no other account’s site', async () => {
  vi.useFakeTimers();
  setActivePinia(createPinia());
  const sessions = [{ appId: 'code', appName: 'Code', windowTitle: 'plan.md', duration: 60_000 }];
  const { desktop } = createTestBridge({
    timeAssistantGetRangeActivity: async () => ({ available: true, sessions }) as RangeActivity,
  });
  const accounts = useAccountStore();
  accounts.currentAccount = accountRecord('a');
  const scope = effectScope();
  const offer = scope.run(() =>
    useActivityDescription({
      range: { startMs: 1_000_000, endMs: 2_000_000 },
      accountUuid: () => accounts.currentAccount?.uuid ?? null,
      taskName: null,
      projectName: null,
      enabled: true,
    }),
  );
  await vi.advanceTimersByTimeAsync(500);
  const description = offer?.activity.value?.describe(new AbortController().signal);
  accounts.currentAccount = accountRecord('b');
  await expect(description).rejects.toMatchObject({ code: 'aborted' });
  expect(desktop.apiRequest).not.toHaveBeenCalled();
  scope.stop();
});
