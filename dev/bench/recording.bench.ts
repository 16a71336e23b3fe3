import { missingScreenPrograms, RealScreen } from '@dev/desktop/driver/real-screen';
import { build } from 'esbuild';
import { spawn } from 'node:child_process';
import { readdirSync, readFileSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as wait } from 'node:timers/promises';
import { distFolder, root } from '../../scripts/paths';
import type { Figure } from './figures';

const MEASURED_MS = 30_000;
/** Busier than people are for a whole day. */
const CHANGE_MS = 3000;

/** The program with everything but Electron, in whose place the development desktop stands. */
async function buildProgram(folder: string): Promise<string> {
  const outfile = path.join(folder, 'recording.mjs');
  await build({
    absWorkingDir: root,
    entryPoints: ['dev/bench/recording-program.ts'],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    alias: { electron: path.join(root, 'dev/desktop/electron/index.ts') },
    banner: {
      js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);",
    },
  });
  return outfile;
}

/** The process that watches the windows: processor time so far, and the memory of its own. */
function watchOf(recorder: number): { timeMs: number; megabytes: number } {
  const parentOf = (pid: string): number =>
    Number(/^PPid:\s+(\d+)/m.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]);
  const pid = readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .find((name) => {
      try {
        return parentOf(name) === recorder;
      } catch {
        // It has just ended.
        return false;
      }
    });
  if (!pid) throw new Error('Nobody watches the windows');
  const nanoseconds = readdirSync(`/proc/${pid}/task`).map((thread) =>
    parseInt(readFileSync(`/proc/${pid}/task/${thread}/schedstat`, 'utf8')),
  );
  const memory = readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8');
  const own = [...memory.matchAll(/^Private_\w+:\s+(\d+) kB/gm)];
  return {
    timeMs: nanoseconds.reduce((sum, time) => sum + time, 0) / 1e6,
    megabytes: own.reduce((sum, [, size]) => sum + Number(size), 0) / 1024,
  };
}

export default async function measureRecording(): Promise<Figure[]> {
  const missing = missingScreenPrograms();
  if (missing.length > 0) throw new Error(`To measure recording, install ${missing.join(', ')}.`);
  const folder = await mkdtemp(path.join(tmpdir(), 'recording-'));
  const screen = await RealScreen.open();
  try {
    const program = await buildProgram(folder);
    const watchProgram = path.join(distFolder, 'app/main/window-watch.cjs');
    const args = [program, path.join(folder, 'data'), watchProgram, `${MEASURED_MS}`];
    const recorder = spawn(process.execPath, args, {
      env: { ...process.env, DISPLAY: screen.display },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    const { pid = 0 } = recorder;
    const lines = createInterface({ input: recorder.stdout })[Symbol.asyncIterator]();
    screen.openWindow('Letter', 'Draft');
    await lines.next();
    const before = watchOf(pid);
    for (let passed = 0; passed < MEASURED_MS - CHANGE_MS; passed += CHANGE_MS) {
      await screen.rename('Letter', `Draft ${passed}`);
      await wait(CHANGE_MS);
    }
    const after = watchOf(pid);
    const { value } = (await lines.next()) as { value: string };
    const { ownMs, recorded } = JSON.parse(value) as { ownMs: number; recorded: number };
    const spentMs = ownMs + after.timeMs - before.timeMs;
    return [
      { name: 'events recorded meanwhile', value: recorded, unit: '' },
      { name: 'one core', value: (100 * spentMs) / MEASURED_MS, unit: '%', limit: 0.5 },
      { name: 'of it in the main process', value: (100 * ownMs) / MEASURED_MS, unit: '%' },
      { name: 'memory of the watching process', value: after.megabytes, unit: 'MB', limit: 30 },
    ];
  } finally {
    screen.close();
    await rm(folder, { recursive: true, force: true });
  }
}
