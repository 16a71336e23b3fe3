/**
 * Run by the crash test in a process of its own: tabs are opened and saved, an account is removed,
 * and the disk ends it at the change it is told. Tells of each list of tabs that was saved.
 */
import { dieAtChange } from '@main/data/crash/dying-disk';
import type { TabToSave } from '@common/tabs/records';
import { writeSync } from 'node:fs';
import { TabStateManager } from './tab-state-manager';

async function play([, home = '', lastChange = '']: string[]): Promise<void> {
  await dieAtChange(Number(lastChange));
  const manager = new TabStateManager({ folder: home, log() {}, isQuitting: () => false });
  const ids = manager.getAccountTabState('acme')?.tabs.map(({ id }) => id) ?? [];
  for (const id of ['first', 'second', 'third']) {
    ids.push(id);
    manager.saveAccountTabState('acme', ids.map(tab), null);
    manager.flushSync();
    writeSync(1, `${ids.join()}\n`);
  }
}

function tab(id: string): TabToSave {
  const url = `https://acme.lumivane.example/${id}`;
  return {
    id,
    url,
    title: id,
    isHomeTab: false,
    projectColor: null,
    type: null,
    accountUuid: null,
  };
}

void play(process.argv.slice(2));
