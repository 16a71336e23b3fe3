import { expect, it, vi } from 'vitest';
import { addTestTab, createTestParts } from '../testing';
import { minimizeThrottleIsSafe } from './page-visibility';

it.each([
  ['45.8.3', true],
  ['45', true],
  ['100.0.0', true],
  ['44.9.9', false],
  ['45beta.1', false],
  ['', false],
])('throttles a hidden window in version "%s": %s', (version, isSafe) => {
  expect(minimizeThrottleIsSafe(version)).toBe(isSafe);
});

it('masks the active tab after the window was hidden, but not while it is being reopened', () => {
  const maskActiveTabUntilPainted = vi.fn();
  const reassertActiveTab = vi.fn();
  const activation = { maskActiveTabUntilPainted, reassertActiveTab };
  const parts = createTestParts({ fakes: { activation } });
  const { state, visibility } = parts;
  const tab = addTestTab(parts, 'a');
  state.activeTabId = 'a';

  state.windowWasSuspended = true;
  tab.resurrecting = true;
  visibility.onWindowRevealed('window-show');
  expect(maskActiveTabUntilPainted).not.toHaveBeenCalled();
  // Whoever reopens it masks it then.
  expect(state.windowWasSuspended).toBe(true);

  tab.resurrecting = false;
  visibility.onWindowRevealed('window-show');
  visibility.onWindowRevealed('window-focus');
  expect(maskActiveTabUntilPainted.mock.calls).toEqual([['window-show', { reattach: true }]]);
  expect(reassertActiveTab).toHaveBeenCalledOnce();
});

it('lets the active view run again when the window is back, and not before', () => {
  const parts = createTestParts();
  const { state, visibility } = parts;
  const tab = addTestTab(parts, 'a');
  const throttle = vi.spyOn(tab.page, 'setBackgroundThrottling');
  state.activeTabId = 'a';
  state.windowThrottled = true;

  // As a tab that becomes active in a hidden window.
  visibility.unthrottleView(tab);
  expect(throttle.mock.calls).toEqual([[true]]);
  visibility.onWindowRevealed('window-restore');
  expect(throttle.mock.lastCall).toEqual([false]);
});

it('lets no page think that it is seen while the window is hidden', () => {
  const parts = createTestParts();
  const { state, visibility, activation } = parts;
  const tab = addTestTab(parts, 'a');
  state.activeTabId = 'a';
  const run = vi.spyOn(tab.page.mainFrame, 'executeJavaScript');
  const told = () => {
    const scripts = run.mock.calls.splice(0).join();
    return [...scripts.matchAll(/'visibilityState', '(\w+)'/g)].map(([, state]) => state);
  };
  visibility.onWindowHidden();
  // As when the system's appearance changes at dusk.
  activation.maskActiveTabUntilPainted('theme-change', { reattach: true });
  expect(told()).toEqual(['hidden', 'hidden']);
  visibility.onWindowRevealed('window-show');
  expect(told()).toEqual(['visible']);
});
