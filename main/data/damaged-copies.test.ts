import type * as Files from 'node:fs/promises';
import { mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import { DataManager } from './data-manager';

const disk = vi.hoisted(() => ({ hasLinks: true, isFull: false }));
vi.mock('node:fs/promises', async (importOriginal) => {
  const files = await importOriginal<typeof Files>();
  return {
    ...files,
    link: (from: string, to: string) =>
      disk.hasLinks ? files.link(from, to) : Promise.reject(new Error('EPERM')),
    copyFile: (from: string, to: string) =>
      disk.isFull ? Promise.reject(new Error('ENOSPC')) : files.copyFile(from, to),
  };
});

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'damaged-copies-'));
  await mkdir(join(folder, 'data'));
  Object.assign(disk, { hasLinks: true, isFull: false });
});
afterEach(() => rm(folder, { recursive: true, force: true }));

async function openManager(): Promise<DataManager> {
  const manager = new DataManager(join(folder, 'data'));
  await manager.open();
  return manager;
}

describe('a database with lines that can not be read', () => {
  const good = Array.from({ length: 20 }, (_, index) => `{"_id":"${index}","type":"timer"}`);
  const path = (name = 'timer.db'): string => join(folder, 'data', name);
  const copies = async (): Promise<string[]> =>
    (await readdir(path('.'))).filter((name) => name.includes('corrupt'));

  it.each([
    { what: 'noise', lines: [...good, 'noise', '{"_id":"last"}'], timers: 20, isKept: true },
    { what: 'zeros', lines: [...good, '\0\0', '{"_id":"last"}'], timers: 20, isKept: true },
    { what: 'much noise', lines: [...good, ...good.map(() => 'noise')], timers: 0, isKept: true },
    { what: 'what a power cut left', lines: [...good, '{"_id":"\0'], timers: 20, isKept: false },
  ])('is kept beside the new one: $what, $isKept', async ({ lines, timers, isKept }) => {
    const text = `${lines.join('\n')}\n`;
    await writeFile(path(), text);
    for (const start of ['first', 'second']) {
      const manager = await openManager();
      await manager.addTimer({ name: start }).catch(() => undefined);
      expect(await manager.loadTimers().catch(() => [])).toHaveLength(
        timers && timers + (start === 'first' ? 1 : 2),
      );
      await manager.compact().catch(() => undefined);
      expect(await manager.knowsAllAccounts()).toBe(!isKept);
      const [copy, ...others] = await copies();
      expect(others).toEqual([]);
      if (!isKept) return expect(copy).toBeUndefined();
      expect(await readFile(path(copy), 'utf8')).toBe(text);
      expect((await stat(path(copy))).mode & 0o077).toBe(0);
    }
  });

  it('lets nothing go before its copy has been made', async () => {
    await writeFile(path(), [...good, 'noise', ''].join('\n'));
    Object.assign(disk, { hasLinks: false, isFull: true });
    const manager = await openManager();
    await manager.compact();
    expect(await readFile(path(), 'utf8')).toContain('noise');
    expect(await manager.knowsAllAccounts()).toBe(false);
    disk.isFull = false;
    await manager.compact();
    expect(await readFile(path(), 'utf8')).not.toContain('noise');
    expect(await readFile(path((await copies())[0]), 'utf8')).toContain('noise');
  });

  it('has its copy for 30 days, or until everything recorded is cleared', async () => {
    const [day, now] = [24 * 60 * 60 * 1000, Date.now()];
    const old = `timer.db.corrupt-${now - 31 * day}-a`;
    const recent = `timer.db.corrupt-${now - 29 * day}-b`;
    for (const name of [old, recent]) await writeFile(path(name), '');
    const data = await openManager();
    await data.compact();
    expect(await copies()).toEqual([recent]);
    await data.clearAllTimeAssistantData();
    expect(await copies()).toEqual([]);
    expect(await data.knowsAllAccounts()).toBe(true);
  });
});
