import { EventEmitter } from 'node:events';
import { expect, it, vi } from 'vitest';
import type { WindowManagerContext } from './context';
import { TabWindowManager } from './tab-window-manager';

it('opens the Time Assistant as soon as there are tabs', () => {
  const context = { powerProfileManager: new EventEmitter() };
  const manager = new TabWindowManager(context as unknown as WindowManagerContext);
  const { state, firstTab } = manager.parts;
  const send = vi.spyOn(manager.parts, 'sendToRenderer');
  state.accountUuid = 'acme';
  manager.openTimeAssistantTab();
  expect(send).not.toHaveBeenCalled();
  state.activeTabId = 'home';
  firstTab.isShown();
  expect(send.mock.calls).toEqual([['open-time-assistant-tab']]);
});
