import type { ProcessMetric } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { addTestTab } from '../testing';
import { summarize } from './app-metrics';
import { PerfMonitor } from './perf-monitor';
import { openTestWindow } from './testing';

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Case {
  name: string;
  /** Of the inactive tabs, by their ids. */
  idleMinutes: Record<string, number>;
  isOnBattery?: boolean;
  evictionEnabled?: boolean;
  evicted: string[];
}

it.each<Case>([
  {
    name: 'the one idle for longest',
    idleMinutes: { a: 25, b: 30, c: 15 },
    evicted: ['b'],
  },
  {
    name: 'all that are idle for half as long, when there are many',
    idleMinutes: { a: 12, b: 13, c: 8, d: 1, e: 1, f: 1 },
    evicted: ['a', 'b'],
  },
  {
    name: 'none before two hours on mains power',
    idleMinutes: { a: 118, b: 30 },
    isOnBattery: false,
    evicted: [],
  },
  {
    name: 'none when it is switched off',
    idleMinutes: { a: 500 },
    evictionEnabled: false,
    evicted: [],
  },
])('unloads $name', ({ idleMinutes, isOnBattery = true, evictionEnabled = true, evicted }) => {
  const { parts, told } = openTestWindow();
  const now = Date.now();
  const ids = ['active', ...Object.keys(idleMinutes)];
  for (const tabId of ids) {
    addTestTab(parts, tabId, { url: `https://acme.lumivane.example/${tabId}`, title: tabId });
    parts.state.tabLastActiveAt.set(tabId, now - (idleMinutes[tabId] ?? 600) * MINUTE);
  }
  parts.state.activeTabId = 'active';
  const monitor = new PerfMonitor({
    logger: { log: vi.fn() },
    tabWindowManager: { parts },
    powerProfileManager: { isOnBattery },
    evictionEnabled,
    memorySoftCapMB: Infinity,
  });
  monitor.start();
  vi.advanceTimersByTime(MINUTE - 1);
  expect(told()).toEqual([]);
  vi.advanceTimersByTime(1);
  monitor.stop();

  expect(told().map(([, payload]) => payload)).toEqual(
    expect.arrayContaining(evicted.map((tabId) => ({ tabId }))),
  );
  const left = parts.liveViews().map(([tabId]) => tabId);
  expect(left).toEqual(ids.filter((tabId) => !evicted.includes(tabId)));
  for (const tabId of evicted) {
    const evictedUrl = `https://acme.lumivane.example/${tabId}`;
    expect(parts.state.browserViews.get(tabId)).toMatchObject({ evictedUrl, lazy: false });
  }
});

it('never unloads tabs of the app itself, outside pages, or one in which a service connects', () => {
  const { parts } = openTestWindow();
  const url = 'https://acme.lumivane.example/';
  addTestTab(parts, 'time-assistant', { url, type: 'time-assistant' });
  addTestTab(parts, 'external', { url, type: 'external' });
  const connectInTab = { startedAt: Date.now(), fromUrl: url, fromTitle: '' };
  addTestTab(parts, 'connect', { url, connectInTab });
  addTestTab(parts, 'blank', { url: 'about:blank' });
  expect(parts.eviction.evictIdleTabs({ idleThresholdMs: 1, memoryPressure: true })).toBe(0);
});

it('sums up what the processes use, and names the busiest tabs', () => {
  const metric = (pid: number, type: string, cpu: number, megabytes: number) =>
    ({
      pid,
      type,
      cpu: { percentCPUUsage: cpu, idleWakeupsPerSecond: 1 },
      memory: { workingSetSize: megabytes * 1024 },
    }) as ProcessMetric;
  const processes = [
    metric(1, 'Browser', 1, 100),
    metric(2, 'Tab', 3, 50),
    metric(3, 'Tab', 8, 70),
  ];
  const tabs = [{ pid: 3, tabId: 'home', url: 'https://acme.lumivane.example/app' }];
  expect(summarize(processes, tabs)).toMatchObject({
    byType: { Browser: { count: 1, memMB: 100 }, Tab: { count: 2, cpuPct: 11, memMB: 120 } },
    topTabs: [
      { pid: 3, tabId: 'home', host: 'acme.lumivane.example' },
      { pid: 2, tabId: null, host: null },
    ],
    totalMemMB: 220,
    totalWakeups: 3,
  });
});
