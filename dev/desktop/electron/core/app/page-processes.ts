import { setTimeout as pause } from 'node:timers/promises';
import type { PageChannel } from '../channel';
import { allPages } from '../pages/page-registry';

/** A page that hangs says nothing. */
const ANSWER_MS = 500;

interface Usage {
  id: number;
  cpuTime: number;
}

async function cpuTimeOf(channel: PageChannel): Promise<number | undefined> {
  await channel.send('Performance.enable');
  const { metrics } = await channel.send<{ metrics: { name: string; value: number }[] }>(
    'Performance.getMetrics',
  );
  await channel.send('Performance.disable');
  return metrics.find(({ name }) => name === 'ProcessTime')?.value;
}

/**
 * Finds out which process shows which page. The browser doesn't say, but a page knows how long its
 * process has worked, and the browser knows it of each process. A page keeps its made-up number
 * where two processes have worked equally long, and where a sandbox hides the time from it.
 */
export async function matchPages(readProcesses: () => Promise<Usage[]>): Promise<void> {
  const before = new Map((await readProcesses()).map(({ id, cpuTime }) => [id, cpuTime]));
  const times = await Promise.all(
    allPages().map(async (page) => ({
      page,
      time: await Promise.race([
        cpuTimeOf(page.channel).catch(() => undefined),
        pause(ANSWER_MS, undefined, { ref: false }),
      ]),
    })),
  );
  const after = await readProcesses();
  for (const { page, time } of times) {
    if (time === undefined || page.isDestroyed()) continue;
    const fitting = after.filter(
      ({ id, cpuTime }) => (before.get(id) ?? 0) <= time && time <= cpuTime,
    );
    const [found] = fitting;
    if (found && fitting.length === 1) page.processId = found.id;
  }
}
