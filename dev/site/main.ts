import { join } from 'node:path';
import { startSite } from './index';

/** Runs the site alone: `npx tsx dev/site/main.ts [port]`. */
const site = await startSite({
  folder: join(process.cwd(), '.local', 'site'),
  port: Number(process.argv[2] ?? 0),
});

const switches = site.browserSwitches.map((one) => `"${one}"`).join(' ');
console.log(`Sites:    ${site.hosts.installations.map((host) => `https://${host}/`).join('  ')}
Control:  ${site.controlAddress}
Browser:  chromium ${switches}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void site.stop().then(() => process.exit(0)));
}
