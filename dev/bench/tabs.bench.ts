import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import { launchDesktop, runToExit } from '@dev/desktop/driver';
import { writeSavedTabs } from '@dev/profile/saved-tabs';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { build } from 'esbuild';
import { execFileSync } from 'node:child_process';
import { mkdir, rm, symlink, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { distFolder, root } from '../../scripts/paths';
import { median, type Figure } from './figures';

/** In the strip's page, where the functions given to `evaluate` run. */
declare const window: { desktop: TabWindowBridge };

const measuringApp = path.join(root, 'node_modules/.cache/bench-tabs');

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

/** The app with `tabs-app` as its main program. */
async function buildMeasuringApp(): Promise<void> {
  await rm(measuringApp, { recursive: true, force: true });
  await mkdir(measuringApp, { recursive: true });
  for (const folder of ['preload', 'renderer', 'assets']) {
    await symlink(path.join(distFolder, 'app', folder), path.join(measuringApp, folder));
  }
  await build({
    absWorkingDir: root,
    entryPoints: ['dev/bench/tabs-app.ts'],
    outfile: path.join(measuringApp, 'main.cjs'),
    bundle: true,
    platform: 'node',
    format: 'cjs',
    external: ['electron'],
  });
  // The name leads to the profile.
  const manifest = { productName: 'Lumivane Desktop', version: '1.0.0', main: 'main.cjs' };
  await writeFile(path.join(measuringApp, 'package.json'), JSON.stringify(manifest));
}

/** From the choice of a loaded tab to the first picture of its page. */
async function measureSwitch(launch: HomeOptions, tabs: OpenTab[]): Promise<number> {
  const args = tabs.slice(0, 2).map(({ id }) => id);
  const { log } = await runToExit({ ...launch, appFolder: measuringApp, args });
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
  await buildMeasuringApp();
  const site = await startTestSite();
  try {
    const figures: Figure[] = [];
    for (const count of [FEW, MANY]) {
      const name = `switch to a loaded tab, painted, with ${count} tabs`;
      const value = await withTabs(site, count, measureSwitch);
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
