import type { AccountRecord } from '@common/accounts/records';
import type { SettingsRecord } from '@common/settings/records';
import { DataManager } from '@main/data/data-manager';
import { BrowserWindow } from 'electron';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { capabilitiesFor } from '../../app-mode/app-mode';
import type { RunningApp } from '../running-app';
import { BootMark } from './boot-mark';
import { createTimeAssistant } from './create-services';
import { initialAccountFor } from './initial-account';
import { whenStartupSettles } from './start-up-settles';

describe('the first account', () => {
  const accounts = ['first', 'second'].map(
    (uuid) => ({ uuid, account: { installation: { name: uuid, url: '' } } }) as AccountRecord,
  );
  const log = vi.fn();

  it.each([
    ['the last selected one', 'second', {}, 'second'],
    ['the first when that one is gone', 'third', {}, 'first'],
    ['the first when none was selected', undefined, {}, 'first'],
    ['none in a simulated first run', 'second', { LV_SIMULATE_FIRST_RUN: '1' }, undefined],
  ])('is %s', (_case, lastSelectedAccountUuid, environment, expected) => {
    const settings = { lastSelectedAccountUuid };
    const account = initialAccountFor(accounts, settings, { log }, environment);
    expect(account.accountUuid).toBe(expected);
  });

  it('is none that has lost its id', () => {
    const lost = { ...accounts[0], uuid: undefined } as unknown as AccountRecord;
    expect(initialAccountFor([lost], {}, { log }, {})).toEqual({});
    expect(initialAccountFor([lost, ...accounts], {}, { log }, {}).accountUuid).toBe('first');
  });
});

describe('the mark of a start under way', () => {
  let folder: string;
  const settings = '{"_id":"s","type":"settings","appMode":"timer"}\n';

  beforeEach(async () => {
    folder = await mkdtemp(path.join(tmpdir(), 'boot-mark-'));
  });
  afterEach(() => rm(folder, { recursive: true }));

  /** What the next start finds in the settings when this one dies now. */
  async function markOnDisk(): Promise<unknown> {
    const text = await readFile(path.join(folder, 'timer.db'), 'utf8');
    const lines = text.split('\n').filter((line) => line.includes('"settings"'));
    return (JSON.parse(lines.at(-1) ?? '') as Record<string, unknown>).appModeBootPending;
  }

  it.each([
    ['before the database is read', settings],
    ['also when the last run was cut off while it saved', `${settings}{"_id":"half`],
  ])('stands when the first window may open, %s', async (_case, file) => {
    await writeFile(path.join(folder, 'timer.db'), file);
    const dataManager = new DataManager(folder);
    dataManager.look();
    const mark = new BootMark(dataManager, false);
    await mark.set();
    // It lets a slow disk finish later.
    await vi.waitFor(async () => expect(await markOnDisk()).toBe(true));

    await dataManager.open();
    mark.remove();
    await vi.waitFor(async () => expect(await markOnDisk()).toBe(false));
  });
});

it('records from the start by the idle limit in the settings', () => {
  const running = {
    capabilities: capabilitiesFor('desktop'),
    dataManager: { getAllAppInfo: async () => [] },
    logger: { log: vi.fn() },
    // What the Time Assistant uses of the app while it is off.
  } as unknown as RunningApp;
  const settings = { timeAssistantIdleTimeout: 300 } as SettingsRecord;
  createTimeAssistant(running, settings, Promise.resolve());
  expect(running.timeAssistantService?.config.softIdleThresholdMs).toBe(300_000);
});

describe('the end of the start', () => {
  afterEach(() => {
    vi.useRealTimers();
    for (const window of BrowserWindow.getAllWindows()) window.destroy();
  });

  it.each([
    ['shown already', 10_000, 'shown'],
    ['shown after 5 s', 15_000, 'shown'],
    ['never shown', 70_000, 'fallback'],
    ['missing', 70_000, 'fallback'],
  ])('with a window that is %s', async (state, settledAt, reason) => {
    vi.useFakeTimers();
    const window =
      state === 'missing' ? null : new BrowserWindow({ show: state === 'shown already' });
    let settled: string | undefined;
    void whenStartupSettles(() => window).then((outcome) => (settled = outcome));
    if (state === 'shown after 5 s') setTimeout(() => window?.show(), 5000);
    await vi.advanceTimersByTimeAsync(settledAt - 1);
    expect(settled).toBeUndefined();
    await vi.advanceTimersByTimeAsync(1);
    expect(settled).toBe(reason);
  });
});
