import type { ApiReply } from '@common/requests/records';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it, vi } from 'vitest';
import { useTimeLogging } from './useTimeLogging';

it('has a quit wait for a change that waits for the one before it, and holds the window', async () => {
  let answer = (_reply: ApiReply): void => {};
  const service = vi.fn(() => new Promise<ApiReply>((resolve) => (answer = resolve)));
  const { desktop, emit } = createTestBridge({ apiRequest: service });
  setActivePinia(createPinia());
  const { updateTimelog } = useTimeLogging();
  const account = accountRecord('a');
  const mayClose = () => window.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  void updateTimelog(7, { minutes: 60 }, { account });
  expect(mayClose()).toBe(true);
  void updateTimelog(7, { description: 'Seating plan' }, { account });
  emit('graceful-shutdown');
  for (const sent of [1, 2]) {
    await flushPromises();
    expect(service).toHaveBeenCalledTimes(sent);
    expect(desktop.notifyGracefulShutdownComplete).not.toHaveBeenCalled();
    expect(mayClose()).toBe(false);
    answer(jsonReply({}));
  }
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).toHaveBeenCalledOnce();
  expect(mayClose()).toBe(true);
});
