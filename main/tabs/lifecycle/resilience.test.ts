import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { TabView } from '../state';
import { addTestTab } from '../testing';
import { openTestWindow } from './testing';

const URL = 'https://acme.lumivane.example/app/time';
const SIGN_IN = 'https://acme.lumivane.example/launchpad/login';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watchTab() {
  const { parts, told } = openTestWindow();
  const tab = addTestTab(parts, 'tab', { url: URL });
  parts.state.activeTabId = 'tab';
  parts.placement.attachTabView(tab);
  parts.placement.applyBoundsToView(tab);
  parts.resilience.watch('tab', tab);
  const reload = vi.spyOn(tab.page, 'reload').mockImplementation(() => {
    tab.page.emit('did-start-loading');
  });
  const channels = (): string[] => told().map(([channel]) => channel);
  return { parts, tab, reload, channels };
}

/** The events of a load that ends so, in their order. */
function endLoad(
  { page }: TabView,
  { code, url = URL }: { code?: number; url?: string } = {},
): void {
  if (code) page.emit('did-fail-load', {}, code, 'ERR_FAILED', url, true);
  page.emit('did-stop-loading');
}

it('tries a page once more after 2 seconds, then shows the card until a load succeeds', () => {
  const { parts, tab, reload, channels } = watchTab();
  endLoad(tab, { code: -105 });
  vi.advanceTimersByTime(1999);
  expect(reload).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(reload).toHaveBeenCalledOnce();
  expect(channels()).toEqual([]);

  endLoad(tab, { code: -105 });
  vi.advanceTimersByTime(60_000);
  parts.placement.updateBrowserViewBounds();
  expect(reload).toHaveBeenCalledOnce();
  expect(channels()).toEqual(['tab-load-failed']);
  expect(tab.view.getBounds().x).toBeLessThan(0);

  tab.page.emit('did-start-loading');
  endLoad(tab);
  expect(channels()).toEqual(['tab-load-failed', 'tab-load-recovered']);
  expect(tab.view.getBounds().x).toBe(0);
});

it.each([
  ['a load that the page gave up', { code: -3 }],
  ['a sign-in page, which goes on by itself', { code: -105, url: SIGN_IN }],
])('leaves alone %s', (_name, failure) => {
  const { tab, reload, channels } = watchTab();
  endLoad(tab, failure);
  endLoad(tab, failure);
  vi.advanceTimersByTime(60_000);
  expect(reload).not.toHaveBeenCalled();
  expect(channels()).toEqual([]);
});

it('takes back what it said of a page that goes, for the next tab with its id', () => {
  const { parts, tab, channels } = watchTab();
  tab.page.emit('unresponsive');
  endLoad(tab, { code: -105 });
  vi.advanceTimersByTime(2000);
  endLoad(tab, { code: -105 });
  parts.accountChanges.destroyAllBrowserViews();
  expect(channels()).toEqual([
    'tab-unresponsive',
    'tab-load-failed',
    'tab-responsive',
    'tab-load-recovered',
  ]);
});

it('ends its retry with the tab', () => {
  const { parts, tab, reload } = watchTab();
  endLoad(tab, { code: -105 });
  parts.closing.closeTab('tab');
  vi.advanceTimersByTime(60_000);
  expect(reload).not.toHaveBeenCalled();
});

it.each([
  { seconds: 10, reloads: 1, told: ['tab-crashed'] },
  { seconds: 40, reloads: 2, told: [] },
])('after a second crash $seconds s later has reloaded $reloads times', (expected) => {
  const { tab, reload, channels } = watchTab();
  const crash = (): unknown =>
    tab.page.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 5 });
  crash();
  vi.advanceTimersByTime(expected.seconds * 1000);
  crash();
  vi.advanceTimersByTime(1000);
  expect(reload).toHaveBeenCalledTimes(expected.reloads);
  expect(channels()).toEqual(expected.told);
});
