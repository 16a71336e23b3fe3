import { join } from 'node:path';
import { localFolder } from '../../scripts/paths';
import { startSite } from './index';
import { openLoopback } from './loopback';

/** Runs the site alone: `npx tsx dev/site/main.ts [port]`. Its records are its own. */
const site = await startSite({
  folder: join(localFolder, 'site-alone'),
  keepsWorld: true,
  port: Number(process.argv[2] ?? 0),
});
const loopback = await openLoopback(site, () => Promise.resolve(false));

const switches = site.browserSwitches.map((one) => `"${one}"`).join(' ');
const addresses = site.hosts.installations.map(
  (host) => `http://${host}.localhost:${loopback.port}/`,
);
console.log(`Any browser:  ${addresses.join('  ')}
Under its own names:  chromium ${switches} https://${site.hosts.installations[0]}/
Control:  ${site.controlAddress}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void site.stop().then(() => process.exit(0)));
}
