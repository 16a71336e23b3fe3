import vue from '@vitejs/plugin-vue';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

const root = fileURLToPath(new URL('.', import.meta.url));

// Node's own `localStorage`, which holds nothing unless it is given a file, would hide that of the pages.
const hasOwnStorage = process.allowedNodeEnvironmentFlags.has('--experimental-webstorage');

// Texts follow the system's language, and tests expect this one. Chromium on Linux asks LANGUAGE first.
Object.assign(process.env, { LC_ALL: 'C.UTF-8', LANGUAGE: 'en_US' });
// What tests talk to is on this machine.
process.env.no_proxy = '127.0.0.1,localhost';

// No day may end while tests run that began in it: in its last hour they run where it is noon.
const now = new Date();
if (process.platform === 'linux' && now.getHours() === 23) {
  const ahead = 12 - now.getUTCHours();
  // These names count the other way round.
  process.env.TZ = `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`;
}

export default defineConfig({
  resolve: {
    alias: {
      '@common': path.join(root, 'common'),
      '@main': path.join(root, 'main'),
      '@preload': path.join(root, 'preload'),
      '@shared': path.join(root, 'renderer/shared'),
      '@dev': path.join(root, 'dev'),
      electron: path.join(root, 'dev/desktop/electron/index.ts'),
    },
  },
  test: {
    // The first of them clears the modules that the next ones load.
    sequence: { setupFiles: 'list' },
    // A busy machine needs its time, and a failure still names what was missing.
    expect: { poll: { timeout: 30_000 } },
    execArgv: hasOwnStorage ? ['--no-experimental-webstorage'] : [],
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: ['{common,main,preload,scripts,dev}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts', 'dev/gallery/**'],
          isolate: false,
          setupFiles: ['scripts/own-world.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        extends: true,
        plugins: [vue()],
        test: {
          name: 'pages',
          environment: 'happy-dom',
          include: ['{renderer,dev/gallery}/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
          isolate: false,
          setupFiles: ['scripts/own-world.ts', 'renderer/shared/testing/end-pages.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      {
        extends: true,
        plugins: [vue()],
        test: {
          name: 'browser',
          include: ['tests/**/*.test.ts', '**/*.browser.test.ts'],
          exclude: ['**/node_modules/**', 'dist/**'],
          isolate: false,
          globalSetup: ['dev/gallery/serve-built.ts'],
          setupFiles: ['scripts/own-world.ts', 'dev/desktop/driver/tell-failures.ts'],
          testTimeout: 120_000,
          hookTimeout: 120_000,
          // Load can make one miss its moment, which the report then tells; a real fault fails twice.
          retry: 1,
          maxWorkers: 4,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
