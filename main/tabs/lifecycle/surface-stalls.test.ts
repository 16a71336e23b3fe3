import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addTestTab } from '../testing';
import { followSurface, STALL_DETECTOR } from './surface-stalls';
import { openTestWindow } from './testing';

const MARKER = '__LV_SURFACE_STALL__';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A page that draws a frame when `paints` says so. */
function runInPage(paints: () => boolean) {
  const page = { __IS_ACTIVE_TAB__: true };
  const log = vi.fn();
  const globals = {
    window: page,
    document: { visibilityState: 'visible' },
    console: { log },
    requestAnimationFrame: (draw: () => void) => paints() && draw(),
  };
  const run = new Function(...Object.keys(globals), STALL_DETECTOR);
  run(...Object.values(globals));
  return { page, log, runAgain: () => run(...Object.values(globals)) };
}

it('reports a page in front that misses two frames in a row', () => {
  const frames = [false, true, false, false];
  const { page, log, runAgain } = runInPage(() => frames.shift() ?? true);
  runAgain();
  vi.advanceTimersByTime(3 * 2700);
  expect(log).not.toHaveBeenCalled();
  vi.advanceTimersByTime(2700);
  expect(log.mock.calls).toEqual([[MARKER]]);

  frames.push(false, false);
  page.__IS_ACTIVE_TAB__ = false;
  vi.advanceTimersByTime(60_000);
  expect(log).toHaveBeenCalledOnce();
});

it('attaches the active view again, at most every 4 seconds', () => {
  const { parts } = openTestWindow();
  const tabs = ['front', 'back'].map((tabId) => {
    const tab = addTestTab(parts, tabId);
    followSurface(parts, { tabId, tab });
    return tab;
  });
  parts.state.activeTabId = 'front';
  const attach = vi.spyOn(parts.placement, 'attachTabView');
  const report = (index: number): unknown =>
    tabs[index]?.page.emit('console-message', { message: MARKER });

  parts.window?.blur();
  report(0);
  expect(attach.mock.calls).toHaveLength(0);
  parts.window?.focus();
  report(1);
  expect(attach.mock.calls).toHaveLength(0);
  report(0);
  vi.advanceTimersByTime(3999);
  report(0);
  expect(attach).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1);
  report(0);
  expect(attach).toHaveBeenCalledTimes(2);
});
