import type { WebSocketState } from '@common/timers/records';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises, mount } from '@vue/test-utils';
import { expect, it } from 'vitest';
import DebugWindow from './DebugWindow.vue';

const entry = (data: string, userId: number) => ({ timestamp: '', type: 'INFO', data, userId });

it('goes on showing only own events while more of them arrive', async () => {
  const state: WebSocketState = {
    isConnected: true,
    isAuthenticated: true,
    connectionError: null,
    currentUserId: 7,
    messages: [entry('theirs', 8)],
    filterByUserId: false,
  };
  const { emit } = createTestBridge({ getWebSocketState: async () => state });
  const page = mount(DebugWindow);
  await flushPromises();
  const shown = () => page.get('textarea').element.value;
  expect(shown()).toContain('theirs');
  await page.get('input[type=checkbox]').setValue(true);
  const messages = [entry('theirs', 8), entry('mine', 7)];
  emit('websocket-state-changed', { ...state, messages });
  await flushPromises();
  expect(shown()).toContain('mine');
  expect(shown()).not.toContain('theirs');
});
