import { readFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import type { Engine } from '../engine';
import { matchPages } from './page-processes';

interface ProcessInfo {
  type: string;
  id: number;
  /** Seconds since the process began. */
  cpuTime: number;
}

const types: Record<string, Electron.ProcessMetric['type']> = { renderer: 'Tab', GPU: 'GPU' };

/** The browser's processes as they were when somebody last asked: it tells them later. */
let known: { time: number; processes: (ProcessInfo & { percentCPUUsage: number })[] } = {
  time: 0,
  processes: [],
};
let asking: Promise<void> | undefined;
let lastTime = 0;
let lastCpu = process.cpuUsage();

/** Kilobytes; 0 where the system doesn't tell. */
function memoryOf(pid: number): number {
  try {
    return Number(/VmRSS:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1] ?? 0);
  } catch {
    return 0;
  }
}

async function askBrowser(engine: Engine): Promise<void> {
  const read = async (): Promise<ProcessInfo[]> => {
    const answer = await engine.browser.send<{ processInfo: ProcessInfo[] }>(
      'SystemInfo.getProcessInfo',
    );
    return answer.processInfo;
  };
  await matchPages(async () => (await read()).filter(({ type }) => type === 'renderer'));
  const time = performance.now();
  const earlier = new Map(known.processes.map(({ id, cpuTime }) => [id, cpuTime]));
  const share = ({ id, cpuTime }: ProcessInfo): number =>
    (100_000 * (cpuTime - (earlier.get(id) ?? cpuTime))) / (time - known.time);
  const processes = (await read()).map((info) => ({ ...info, percentCPUUsage: share(info) }));
  known = { time, processes };
}

/**
 * The app's processes. Electron's main process is the browser's, too, so ours counts with the
 * browser's own.
 */
export function appMetrics(engine: Engine | undefined): Electron.ProcessMetric[] {
  const now = performance.now();
  const cpu = process.cpuUsage(lastCpu);
  // The share since the last call by anyone; the first call has nothing to compare with.
  const ownShare = lastTime ? (cpu.user + cpu.system) / 10 / (now - lastTime) : 0;
  lastTime = now;
  lastCpu = process.cpuUsage();
  if (engine) {
    asking ??= askBrowser(engine)
      .catch(() => undefined)
      .finally(() => (asking = undefined));
  }
  const metric = (
    pid: number,
    type: Electron.ProcessMetric['type'],
    percentCPUUsage: number,
    kilobytes: number,
  ): Electron.ProcessMetric => ({
    pid,
    type,
    creationTime: Date.now() - now,
    // Of all cores together.
    cpu: { percentCPUUsage: percentCPUUsage / availableParallelism(), idleWakeupsPerSecond: 0 },
    memory: { workingSetSize: kilobytes, peakWorkingSetSize: kilobytes },
  });
  const browser = known.processes.find(({ type }) => type === 'browser');
  return [
    metric(
      process.pid,
      'Browser',
      ownShare + (browser?.percentCPUUsage ?? 0),
      Math.round(process.memoryUsage.rss() / 1024) + (browser ? memoryOf(browser.id) : 0),
    ),
    ...known.processes
      .filter((one) => one !== browser)
      .map(({ id, type, percentCPUUsage }) =>
        metric(id, types[type] ?? 'Utility', percentCPUUsage, memoryOf(id)),
      ),
  ];
}
