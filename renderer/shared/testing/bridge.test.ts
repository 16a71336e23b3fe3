import { afterEach, expect, it, vi } from 'vitest';
import { createTestBridge } from './bridge';

afterEach(() => vi.unstubAllGlobals());

it('records what a page does, answers as told and delivers messages', async () => {
  const { desktop, sent, emit } = createTestBridge({
    getAppVersion: async () => '3.1.9',
    documentEditor: { openFolder: async () => ({ success: true }) },
  });
  const deleted = vi.fn();

  window.desktop.onTimerDeleted(deleted);
  window.desktop.openWorkloadPlanner('a');
  emit('timer-deleted', '12');

  expect(await window.desktop.getAppVersion()).toBe('3.1.9');
  expect(await window.desktop.documentEditor.openFolder()).toEqual({ success: true });
  expect(deleted).toHaveBeenCalledWith('12');
  expect(desktop.openWorkloadPlanner).toHaveBeenCalledWith('a');
  expect(sent).toEqual([{ channel: 'open-workload-planner', args: [{ accountUuid: 'a' }] }]);
});
