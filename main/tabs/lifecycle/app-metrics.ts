import { app, type ProcessMetric } from 'electron';

interface Load {
  cpuPct: number;
  wakeups: number;
  memMB: number;
}

export interface AppMetrics {
  byType: Record<string, Load & { count: number }>;
  /** The busiest pages. Pages that share a process stand as one. */
  topTabs: (Load & { pid: number; tabId: string | null; host: string | null })[];
  totalCpuPct: number;
  totalWakeups: number;
  totalMemMB: number;
}

export interface TabProcess {
  pid: number;
  tabId: string;
  url: string;
}

const TOP_TABS = 3;

/** What the app's processes use; null when the system doesn't say. */
export function collectAppMetrics(tabs: readonly TabProcess[]): AppMetrics | null {
  const processes = app.getAppMetrics();
  return processes.length > 0 ? summarize(processes, tabs) : null;
}

export function summarize(
  processes: readonly ProcessMetric[],
  tabs: readonly TabProcess[],
): AppMetrics {
  const byType: AppMetrics['byType'] = {};
  const total = noLoad();
  for (const metric of processes) {
    const load = loadOf(metric);
    const ofType = (byType[metric.type || 'Unknown'] ??= { count: 0, ...noLoad() });
    ofType.count++;
    add(ofType, load);
    add(total, load);
  }
  for (const type of Object.values(byType)) round(type);
  round(total);

  const topTabs = processes
    .filter(({ type }) => type === 'Tab')
    .map((metric) => {
      const { tabId = null, url = '' } = tabs.find(({ pid }) => pid === metric.pid) ?? {};
      const host = URL.canParse(url) ? new URL(url).host : null;
      return { pid: metric.pid, tabId, host, ...loadOf(metric) };
    })
    .sort((one, other) => other.cpuPct - one.cpuPct)
    .slice(0, TOP_TABS);
  for (const tab of topTabs) round(tab);

  const { cpuPct: totalCpuPct, wakeups: totalWakeups, memMB: totalMemMB } = total;
  return { byType, topTabs, totalCpuPct, totalWakeups, totalMemMB };
}

const noLoad = (): Load => ({ cpuPct: 0, wakeups: 0, memMB: 0 });

function loadOf({ cpu, memory }: ProcessMetric): Load {
  return {
    cpuPct: cpu.percentCPUUsage,
    wakeups: cpu.idleWakeupsPerSecond,
    memMB: (memory.workingSetSize || (memory.privateBytes ?? 0)) / 1024,
  };
}

function add(sum: Load, load: Load): void {
  sum.cpuPct += load.cpuPct;
  sum.wakeups += load.wakeups;
  sum.memMB += load.memMB;
}

function round(load: Load): void {
  load.cpuPct = Math.round(load.cpuPct * 10) / 10;
  load.wakeups = Math.round(load.wakeups);
  load.memMB = Math.round(load.memMB);
}
