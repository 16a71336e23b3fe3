import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, expect, it, vi } from 'vitest';
import { runControl } from '../controls';
import { provideXdgOpen } from './xdg-open';

const home = mkdtempSync(path.join(tmpdir(), 'xdg-open-'));
const searchPath = process.env.PATH;

let stop: (() => void) | undefined;

afterEach(() => {
  stop?.();
  process.env.PATH = searchPath;
  rmSync(home, { recursive: true });
});

it('tells what the app opened, and fails when told to', async () => {
  stop = provideXdgOpen(home);
  const open = (file: string): number | null => spawnSync('xdg-open', [file]).status;
  expect(open('/tmp/my report.pdf')).toBe(0);
  await vi.waitFor(async () =>
    expect(await runControl('shell.read', [])).toEqual([
      { action: 'xdg-open', target: '/tmp/my report.pdf' },
    ]),
  );
  await runControl('shell.setOutcome', ['xdg-open', 'fail']);
  expect(open('/tmp/other.pdf')).toBe(4);
});
