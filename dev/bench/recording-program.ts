import { DataManager } from '@main/data/data-manager';
import { TimeAssistantService } from '@main/time-assistant/time-assistant-service';
import { setTimeout as wait } from 'node:timers/promises';

/** Records what is on the screen, and says what that adds to the processor time of an app at rest. */
const [, , folder = '', watchProgram = '', measuredMs = ''] = process.argv;

async function spentMs(): Promise<number> {
  const before = process.cpuUsage();
  await wait(Number(measuredMs));
  const { user, system } = process.cpuUsage(before);
  return (user + system) / 1000;
}

const dataManager = new DataManager(folder);
await dataManager.open();
await wait(1000);
const atRestMs = await spentMs();
const service = new TimeAssistantService({ dataManager, log: () => undefined, watchProgram });
await service.start();
if (!service.isRunning) throw new Error('Nothing is recorded');
// The start is behind it then.
await wait(3000);
console.log('measure');
const ownMs = (await spentMs()) - atRestMs;
await service.flushEvents();
const recorded = (await dataManager.getRawEvents()).length;
console.log(JSON.stringify({ ownMs, recorded }));
await service.stop();
process.exit();
