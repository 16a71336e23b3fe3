import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { build } from 'esbuild';
import type { SiteRoute } from '../routes';

const FOLDER = import.meta.dirname;
const STYLES = ['base', 'parts', 'frame', 'pages', 'calendar', 'door'];

let script: Promise<string> | undefined;

/** The pages' script, put together from its modules at the first request. */
async function clientScript(): Promise<string> {
  const built = await build({
    entryPoints: [join(FOLDER, 'client', 'main.ts')],
    bundle: true,
    write: false,
    format: 'iife',
    target: 'es2022',
  });
  return built.outputFiles.map(({ text }) => text).join('\n');
}

function style(): string {
  return STYLES.map((name) => readFileSync(join(FOLDER, 'look', `${name}.css`), 'utf8')).join('\n');
}

function font(weight: number): Buffer {
  const { resolve } = createRequire(import.meta.url);
  return readFileSync(resolve(`@fontsource/inter/files/inter-latin-${weight}-normal.woff2`));
}

/** Shows notifications for pages that hand them to their service worker. */
const SERVICE_WORKER = `
self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('notificationclick', (event) => event.notification.close());
`;

const MARK = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32"><rect width="32" height="32"
rx="8" fill="#4461d7"/><path d="M11 8v12a3 3 0 0 0 3 3h8" fill="none" stroke="#fff" stroke-width="4"
stroke-linecap="round"/></svg>`;

function asset(
  path: string,
  contentType: string,
  read: () => Buffer | string | Promise<string>,
): SiteRoute {
  return {
    host: 'any',
    method: 'GET',
    path,
    access: 'open',
    answer: async () => ({
      headers: { 'Content-Type': contentType, 'Cache-Control': 'max-age=600' },
      body: await read(),
    }),
  };
}

export const assetRoutes: SiteRoute[] = [
  asset('/app/assets/site.css', 'text/css; charset=utf-8', style),
  asset('/app/assets/site.js', 'text/javascript; charset=utf-8', () => (script ??= clientScript())),
  ...[400, 500, 600].map((weight) =>
    asset(`/app/assets/inter-${weight}.woff2`, 'font/woff2', () => font(weight)),
  ),
  asset('/app/service-worker.js', 'text/javascript; charset=utf-8', () => SERVICE_WORKER),
  asset('/favicon.ico', 'image/svg+xml', () => MARK),
];
