import type { Desktop } from '@dev/desktop/driver';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { shareApp } from './share-app';

const AWAY_MS = 1500;

let site: TestSite;
let home: SignedInHome;
let app: Desktop;
let timer: Page;

/** Somebody who wants to be asked after the shortest absence. */
shareApp(
  async () => {
    site = await startTestSite();
    home = await createSignedInHome(site, {
      documents: ([account]) => [
        { _id: 'settings', type: 'settings', pauseOnIdle: true, idleTime: AWAY_MS / 2 / 60_000 },
        { _id: '1', type: 'timer', uuid: account?.uuid, name: 'Letter', time: 0 },
      ],
    });
    ({ app } = await home.launch());
    // At the computer whenever that is awake.
    await app.power.setIdleSeconds(0);
    await app.pressShortcut('CommandOrControl+Alt+S');
    timer = await app.waitForWindow('index');
    // Those of the service come a moment later, and move the rows.
    await timer.getByRole('button', { name: 'Pause timer' }).first().waitFor();
  },
  async () => {
    await home?.remove();
    await site?.stop();
  },
);

const row = (name: string) => timer.getByRole('row').filter({ hasText: name });
const pauseOf = (name: string) => row(name).getByRole('button', { name: 'Pause timer' });

async function sleepAndChoose(choice: string | RegExp): Promise<void> {
  await app.power.raise('suspend');
  await new Promise((resolve) => setTimeout(resolve, AWAY_MS));
  await app.power.raise('resume');
  await app.click('index', timer.getByRole('radio', { name: choice }));
  await app.click('index', timer.getByRole('button', { name: 'Apply' }));
  await timer.getByRole('dialog').waitFor({ state: 'detached' });
}

it('stops a timer of the service where the computer went to sleep', async () => {
  const running = async () =>
    (await site.control.records(ACME, 'timers')).filter(({ running }) => running).length;
  const before = await running();
  await sleepAndChoose(/^Stop at/);
  await expect.poll(running).toBe(before - 1);
});

it.each<[string, isRunning: boolean, newEntries: number]>([
  ['Keep', true, 0],
  ['Discard and continue', true, 0],
  ['Log as its own entry', true, 1],
  ['Discard', false, 0],
])('asks about the time asleep and does as told: %s', async (choice, isRunning, newEntries) => {
  const before = await row('Idle time').count();
  if (!(await pauseOf('Letter').count())) {
    await app.click('index', row('Letter').getByRole('button', { name: 'Start timer' }));
  }
  await pauseOf('Letter').waitFor();
  await sleepAndChoose(new RegExp(`^${choice}(?! and)`));
  await expect.poll(() => pauseOf('Letter').count()).toBe(isRunning ? 1 : 0);
  await expect.poll(() => row('Idle time').count()).toBe(before + newEntries);
});
