import { launchDesktop } from '@dev/desktop/driver';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME, startTestSite } from '@dev/site/testing';
import { build, type BuildOptions } from 'esbuild';
import { mkdir, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { root } from '../../scripts/paths';
import { median, type Figure } from './figures';

const folder = path.join(root, 'node_modules/.cache/bench-requests');
const runnerFile = path.join(folder, 'desktop.cjs');
const ROUNDS = 300;

/** What a read from the request cache costs a page, over a round trip of the bridge. */
export default async function measureRequests(): Promise<Figure[]> {
  await buildProxyApp();
  const test = await startTestSite();
  const { endpoint: site } = test.site;
  const desktop = await launchDesktop({ appFolder: folder, runnerFile, site });
  try {
    const page = await desktop.waitForPage('requests');
    const bearer = await test.control.accessToken(ACME, MAIN_EMAIL);

    const times = await page.evaluate(
      async ({ address, bearer, rounds }) => {
        const { apiRequest } = window.desktop;
        const accountUuid = 'bench';
        // The profile request with a token makes the account's session.
        await apiRequest({ accountUuid, url: `${address}me.json`, bearer });
        const read = { accountUuid, url: `${address}projects/api/v3/projects.json` };
        const first = await apiRequest(read);
        if (first.status !== 200) throw new Error(`The site answered ${first.status}`);

        const timesOfAll: number[][] = [];
        // Without an address the answer comes at once.
        for (const request of [{ url: '' }, read]) {
          const times: number[] = [];
          for (let round = 0; round < rounds; round += 1) {
            const start = performance.now();
            await apiRequest(request);
            times.push(performance.now() - start);
          }
          timesOfAll.push(times);
        }
        return timesOfAll;
      },
      { address: `https://${ACME}/`, bearer, rounds: ROUNDS },
    );
    const asked = await test.control.requests({ path: '*/projects.json' });
    if (asked.length !== 1) throw new Error(`${asked.length} reads reached the site`);
    const [bridge = NaN, cached = NaN] = times.map(median);
    return [
      { name: 'round trip of the bridge', value: bridge, unit: 'ms' },
      { name: 'cached read, over that', value: cached - bridge, unit: 'ms', limit: 5 },
    ];
  } finally {
    await desktop.kill();
    await test.stop();
  }
}

async function buildProxyApp(): Promise<void> {
  const shared: BuildOptions = {
    absWorkingDir: root,
    bundle: true,
    platform: 'node',
    format: 'cjs',
    external: ['playwright-core', 'electron'],
  };
  const page = path.join(folder, 'renderer/requests');
  await mkdir(page, { recursive: true });
  await Promise.all([
    build({ ...shared, entryPoints: ['dev/desktop/run.ts'], outfile: runnerFile }),
    build({
      ...shared,
      entryPoints: ['dev/bench/requests-app.ts'],
      outfile: path.join(folder, 'main.cjs'),
    }),
    build({
      ...shared,
      entryPoints: ['preload/page.ts'],
      outfile: path.join(folder, 'preload/page.cjs'),
    }),
    writeFile(path.join(page, 'index.html'), '<!doctype html><title>Requests</title>'),
    writeFile(
      path.join(folder, 'package.json'),
      JSON.stringify({ name: 'bench-requests', version: '1.0.0', main: 'main.cjs' }),
    ),
  ]);
}
