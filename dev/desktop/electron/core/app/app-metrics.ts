import type { Engine } from '../engine';
import { allPages } from '../pages/page-registry';

interface HeapUsage {
  totalSize: number;
  embedderHeapUsedSize?: number;
  backingStorageSize?: number;
}

/** A page's memory in KB, as it was when somebody last asked: the browser tells it later. */
const pageMemory = new Map<number, number>();
let lastTime = 0;
let lastCpu = process.cpuUsage();

function askPages(): void {
  for (const page of allPages()) {
    page.channel
      .send<HeapUsage>('Runtime.getHeapUsage')
      .then(({ totalSize = 0, embedderHeapUsedSize = 0, backingStorageSize = 0 }) => {
        const bytes = totalSize + embedderHeapUsedSize + backingStorageSize;
        pageMemory.set(page.id, Math.round(bytes / 1024));
      })
      .catch(() => pageMemory.delete(page.id));
  }
}

/**
 * The app's processes. Chromium doesn't tell which process shows which page, so a page counts with
 * the memory that its document and scripts hold.
 */
export function appMetrics(engine: Engine | undefined): Electron.ProcessMetric[] {
  const now = performance.now();
  const cpu = process.cpuUsage(lastCpu);
  // The share since the last call by anyone; the first call has nothing to compare with.
  const percentCPUUsage = lastTime ? (cpu.user + cpu.system) / 10 / (now - lastTime) : 0;
  lastTime = now;
  lastCpu = process.cpuUsage();
  if (engine) askPages();
  const metric = (pid: number, type: Electron.ProcessMetric['type'], kilobytes: number) => ({
    pid,
    type,
    creationTime: Date.now() - now,
    cpu: { percentCPUUsage: type === 'Browser' ? percentCPUUsage : 0, idleWakeupsPerSecond: 0 },
    memory: { workingSetSize: kilobytes, peakWorkingSetSize: kilobytes },
  });
  const ownMemory = Math.round(process.memoryUsage.rss() / 1024);
  const byProcess = new Map<number, number>();
  for (const page of allPages()) {
    const pid = page.getOSProcessId();
    byProcess.set(pid, (byProcess.get(pid) ?? 0) + (pageMemory.get(page.id) ?? 0));
  }
  return [
    metric(process.pid, 'Browser', ownMemory),
    ...[...byProcess].map(([pid, memory]) => metric(pid, 'Tab', memory)),
  ];
}
