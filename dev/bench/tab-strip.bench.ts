import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { median, type Figure } from './figures';
import { createWorkMeter } from './page-work';

const FEW = 3;
const MANY = 60;
const FULL = 200;
const ROUNDS = 7;

/** Starts the app on so many saved tabs, Home among them. */
async function withTabs<Result>(
  site: TestSite,
  count: number,
  measure: (strip: Page, start: number) => Promise<Result>,
): Promise<Result> {
  const home = await createSignedInHome(site);
  const tabs = Array.from({ length: count - 1 }, (_, index) => ({
    id: `${index}`,
    url: `https://${ACME}/app/tasks/${index}`,
  }));
  writeSavedTabs(home.folder, home.accounts[0], { tabs });
  const start = Date.now();
  try {
    const { strip } = await home.launch();
    return await measure(strip, start);
  } finally {
    await home.remove();
  }
}

/** Waits until the strip shows all its tabs. */
async function allPainted(strip: Page, count: number): Promise<void> {
  const isWhole = (expected: number) => document.querySelectorAll('[role=tab]').length === expected;
  await strip.waitForFunction(isWhole, count, { polling: 'raf' });
}

/** Two tabs are clicked in turns; their pages have loaded, which would take the computer's time. */
async function measureClicks(strip: Page): Promise<number[]> {
  await allPainted(strip, FULL);
  const workOf = await createWorkMeter(strip);
  const times: number[] = [];
  for (let round = 0; round < 2 * ROUNDS; round += 1) {
    const tab = strip.locator(`[data-tab-id="${round % 2}"]`);
    times.push(await workOf(() => tab.dispatchEvent('click')));
    await wait(round < 2 ? 2000 : 100);
  }
  return times.slice(2);
}

export default async function measureTabStrip(): Promise<Figure[]> {
  const site = await startTestSite();
  const times = { few: [] as number[], many: [] as number[] };
  try {
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const [name, count] of [
        ['few', FEW],
        ['many', MANY],
      ] as const) {
        const painted = await withTabs(site, count, async (strip, start) => {
          await allPainted(strip, count);
          return Date.now() - start;
        });
        times[name].push(painted);
      }
    }
    const clicks = await withTabs(site, FULL, measureClicks);
    const few = median(times.few);
    return [
      { name: `launch to a painted strip with ${FEW} tabs`, value: few, unit: 'ms' },
      {
        name: `the same with ${MANY} tabs, against it`,
        value: median(times.many) / few,
        unit: 'times',
        limit: 1.2,
      },
      {
        name: `work of a click on a tab among ${FULL}, painting included`,
        value: median(clicks),
        unit: 'ms',
        limit: 16,
      },
    ];
  } finally {
    await site.stop();
  }
}
