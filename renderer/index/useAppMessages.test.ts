import { createTestBridge } from '@shared/testing/bridge';
import { useTimerStore } from '@shared/timers/timer-store';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { expect, it } from 'vitest';
import { useAppMessages } from './useAppMessages';
import { useScreenActions } from './useScreenActions';

it('lets the app quit only once the service has answered for a timer that was typed', async () => {
  setActivePinia(createPinia());
  const { desktop, emit } = createTestBridge();
  mount({ setup: () => useAppMessages(useScreenActions()), template: '<p />' });
  const creation = { id: 'new', at: Date.now(), isUnderWay: true };
  useTimerStore().followCreation(creation);
  emit('graceful-shutdown');
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).not.toHaveBeenCalled();
  useTimerStore().followCreation({ ...creation, isUnderWay: false });
  await flushPromises();
  expect(desktop.notifyGracefulShutdownComplete).toHaveBeenCalledOnce();
});
