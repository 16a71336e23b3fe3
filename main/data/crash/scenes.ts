/**
 * Run by the crash test in a process of its own: one piece of work on a user's data, which the disk
 * ends at the change it is told. Tells of each document that was acknowledged.
 */
import { readFileSync, writeSync } from 'node:fs';
import { join } from 'node:path';

import { stageRestore } from '../backup/stage-restore';
import { RestoreFolders } from '../backup/restore-folders';
import type { BackupPayload } from '../backup/payload';
import { DataManager } from '../data-manager';
import { dieAtChange } from './dying-disk';

const scenes: Record<string, (data: DataManager, home: string) => Promise<void>> = {
  async writes(data) {
    const acknowledge = (id: string): unknown => writeSync(1, `${id}\n`);
    await data.addTimer({ _id: 'kept-timer', name: 'x'.repeat(300) });
    acknowledge('kept-timer');
    await data.addTimer({ _id: 'gone-timer' });
    await data.deleteById('gone-timer');
    acknowledge('gone-timer');
    await data.addRawEvents([
      { _id: 'kept-event', date: '2026-03-10', ts: 1, appName: 'Editor' },
      { _id: 'gone-event', date: '2026-03-10', ts: 1, appName: '' },
      { _id: 'kept-other', date: '2026-03-11', ts: 1, appName: 'Editor' },
    ]);
    acknowledge('kept-event');
    acknowledge('kept-other');
    await data.cleanBlankAppEvents();
    acknowledge('gone-event');
  },

  async damage(data) {
    await data.addTimer({ _id: 'new' });
    writeSync(1, 'new\n');
    await data.compact();
  },

  async move(data) {
    await data.ensureRawEventsMigrated();
  },

  async restore(_data, home) {
    const folders = new RestoreFolders(join(home, 'data'), join(home, 'user'), () => undefined);
    // Written by the test in just this form.
    const payload = JSON.parse(readFileSync(join(home, 'payload.json'), 'utf8')) as BackupPayload;
    const { units } = await stageRestore(payload, folders, () => undefined);
    await folders.journal.swap(units);
  },
};

async function play([scene = '', home = '', lastChange = '']: string[]): Promise<void> {
  await dieAtChange(Number(lastChange));
  const data = new DataManager(join(home, 'data'));
  await data.open();
  await scenes[scene]?.(data, home);
}

void play(process.argv.slice(2));
