import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import { launchDesktop, runToExit } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { execFileSync } from 'node:child_process';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { median, type Figure } from './figures';
import { buildMeasuringApp } from './measuring-app';

/** In the strip's page, where the functions given to `evaluate` run. */
declare const window: { desktop: TabWindowBridge };

const FEW = 3;
const MANY = 60;

type HomeOptions = SignedInHome['options'];

interface OpenTab {
  id: string;
  url: string;
}

/** What an earlier run left: so many tabs of one account, with Home in front. */
async function withTabs<Result>(
  site: TestSite,
  count: number,
  measure: (launch: HomeOptions, tabs: OpenTab[]) => Promise<Result>,
): Promise<Result> {
  const settings = { _id: 'settings', type: 'settings' as const, perfTabEvictionEnabled: true };
  const home = await createSignedInHome(site, { documents: () => [settings] });
  const tasks = (await site.control.records(ACME, 'tasks')).slice(0, count - 1);
  const tabs = tasks.map(({ id }) => ({ id: `${id}`, url: `https://${ACME}/app/tasks/${id}` }));
  writeSavedTabs(home.folder, home.accounts[0], { tabs });
  try {
    return await measure(home.options, tabs);
  } finally {
    await home.remove();
  }
}

/** From the choice of a loaded tab to the first picture of its page. */
async function measureSwitch(
  appFolder: string,
  launch: HomeOptions,
  tabs: OpenTab[],
): Promise<number> {
  const args = tabs.slice(0, 2).map(({ id }) => id);
  const { log } = await runToExit({ ...launch, appFolder, args });
  const times = /times:(.*)/.exec(log)?.[1];
  if (!times) throw new Error(`The app measured nothing\n${log}`);
  return median(JSON.parse(times) as number[]);
}

/** The pages that a start loads. */
async function countLoads(site: TestSite, count: number): Promise<number> {
  await site.control.clearRequests();
  return withTabs(site, count, async (launch) => {
    const desktop = await launchDesktop(launch);
    await desktop.waitForWindow(`https://${ACME}/`);
    // Longer than the strip takes to ask for all its tabs.
    await wait(2000);
    const requests = await site.control.requests({ host: ACME });
    await desktop.kill();
    return requests.filter(({ headers }) => headers['sec-fetch-mode'] === 'navigate').length;
  });
}

/** Ten minutes pass in a second, so that a tab is soon idle for long enough. */
const QUICK_CLOCK = `data:text/javascript,${encodeURIComponent(
  'const { now } = Date; const start = now(); Date.now = () => start + (now() - start) * 600;',
)}`;

/** How much of its page's memory an unloaded tab still takes, in percent. */
async function measureEviction(launch: HomeOptions, [tab]: OpenTab[]): Promise<number> {
  if (!tab) throw new Error('There is no tab');
  const desktop = await launchDesktop({
    ...launch,
    // Only macOS tells when the computer is hot, and then idle tabs go at once.
    platform: 'darwin',
    environment: { NODE_OPTIONS: `--import ${QUICK_CLOCK}` },
  });
  const browser = await chromium.connectOverCDP(await desktop.controls.engineEndpoint());
  const session = await browser.newBrowserCDPSession();
  const show = async (tabId: string, url: string): Promise<void> => {
    const strip = await desktop.waitForWindow('tab-window');
    await strip.evaluate((id) => window.desktop.channels.send('tab-switch', { tabId: id }), tabId);
    await (await desktop.waitForWindow(url)).waitForLoadState();
    await wait(1500);
  };
  const memoryOfPages = async (): Promise<number> => {
    const { processInfo } = await session.send('SystemInfo.getProcessInfo');
    const pids = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
    const sizes = execFileSync('ps', ['-o', 'rss=', '-p', pids.join(',')], { encoding: 'utf8' });
    return sizes.split('\n').reduce((sum, size) => sum + Number(size), 0);
  };
  try {
    await show('home', `https://${ACME}/`);
    // It comes by itself some seconds after the start, and would count as the tab's memory.
    const spare = await desktop.waitForPage('spare-window');
    await spare.waitForLoadState('networkidle');
    const before = await memoryOfPages();
    await show(tab.id, tab.url);
    const loaded = await memoryOfPages();
    await show('home', `https://${ACME}/`);
    await desktop.power.setThermalState('critical');
    await wait(1500);
    return (100 * ((await memoryOfPages()) - before)) / (loaded - before);
  } finally {
    await browser.close();
    await desktop.kill();
  }
}

export default async function measureTabs(): Promise<Figure[]> {
  const appFolder = await buildMeasuringApp('tabs-app');
  const site = await startTestSite();
  try {
    const figures: Figure[] = [];
    for (const count of [FEW, MANY]) {
      const name = `switch to a loaded tab, painted, with ${count} tabs`;
      const value = await withTabs(site, count, (launch, tabs) =>
        measureSwitch(appFolder, launch, tabs),
      );
      figures.push({ name, value, unit: 'ms', limit: 50 });
    }
    const more = (await countLoads(site, MANY)) - (await countLoads(site, FEW));
    const kept = await withTabs(site, FEW, measureEviction);
    return [
      ...figures,
      {
        name: `pages loaded at a start with ${MANY} tabs, over those with ${FEW}`,
        value: more,
        unit: 'pages',
        limit: 0,
      },
      { name: "an unloaded tab's memory that stays", value: kept, unit: '%', limit: 20 },
    ];
  } finally {
    await site.stop();
  }
}
