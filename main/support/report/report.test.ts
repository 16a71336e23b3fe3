import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { buildReport, type ReportSources } from './build-report';
import { defaultBundleName } from './bundle-name';
import { collectLogs, LOG_LIMITS } from './collect-logs';
import { createCrashEventLog } from './crash-event-log';
import { whatHappenedFile } from './what-happened';

let logDir: string;
beforeEach(() => (logDir = mkdtempSync(path.join(tmpdir(), 'logs-'))));
afterEach(() => rmSync(logDir, { recursive: true }));

/** Younger logs have higher ages here. */
function writeLog(name: string, text: string, age: number): void {
  writeFileSync(path.join(logDir, name), text);
  utimesSync(path.join(logDir, name), age, age);
}

const sources = (): ReportSources =>
  ({
    // Nothing of the platform can be read.
    app: {},
    screen: {},
    powerMonitor: {},
    appMode: 'both',
    capabilities: {},
    getChannel: () => 'latest',
    managedBuild: () => false,
    getUpdateState: () => ({ lastEvent: { message: 'EACCES: \\\\NORAS-LAPTOP\\app' } }),
    powerProfile: () => 'ac',
    getAccounts: async () => [
      {},
      {
        account: {
          installation: { name: 'Finch & Co', url: 'https://finch.example/' },
          user: { firstName: 'Nora', lastName: 'Lind' },
        },
      },
    ],
    loadTimers: () => Promise.reject(new Error('no')),
    tabCounts: () => ({ saved: 3, accountsWithSavedTabs: 1, open: null, loaded: null }),
    crashEvents: () => [{ at: '', kind: 'child-process-gone', serviceName: 'nora', reason: 'oom' }],
    logDir,
    flushLogs() {
      throw new Error('full disk');
    },
    homeDir: '/home/nora',
    computerNames: ['NORAS-LAPTOP', 'nora.lind'],
    now: new Date('2027-01-01T10:00:00Z'),
  }) as unknown as ReportSources;

it('is made whatever can be read, and leaves people out', async () => {
  writeLog('old.log', 'Window crash at /home/nora/plan\nfine\n', 1);
  writeLog(
    'new.log',
    'mail to nora@acme.example, \\\\NORAS-LAPTOP\\users\\nora.lind\nNora Lind was unresponsive at https://finch.example/a\nleft gone.lumivane.example for www.lumivane.example\n',
    2,
  );
  mkdirSync(path.join(logDir, 'folder.log'));
  const { files } = await buildReport(sources());
  const texts = new Map(files.map(({ path: name, content }) => [name, content]));
  expect([...texts.keys()]).toEqual([
    'README.txt',
    'diagnostics.json',
    'crash-events.json',
    'logs/old.log',
    'logs/new.log',
  ]);
  expect(texts.get('logs/new.log')).toBe(
    'mail to [email], \\\\[redacted]\\users\\[redacted]\n[redacted] was unresponsive at https://[redacted]/a\nleft [redacted] for www.lumivane.example\n',
  );
  const crashes: unknown = JSON.parse(texts.get('crash-events.json') ?? '');
  expect(crashes).toMatchObject({
    thisSession: [{ serviceName: '[redacted]', reason: 'oom' }],
    fromLogs: ['[redacted] was unresponsive at https://[redacted]/a', 'Window crash at ~/plan'],
  });
  expect(JSON.parse(texts.get('diagnostics.json') ?? '')).toMatchObject({
    createdAt: '2027-01-01T10:00:00.000Z',
    displays: { count: 0 },
    gpu: { info: null },
    update: { lastEvent: { message: 'EACCES: \\\\[redacted]\\app' } },
    counts: { accounts: 2, timers: { total: 0 }, tabs: { saved: 3 } },
  });
  expect(texts.get('README.txt')).toContain('  what-happened.txt - ');
});

it('takes the ends of the newest logs, whole lines only', async () => {
  const limits = { maxBytes: 40, maxLines: 4, maxFiles: 3 };
  writeLog('1.log', 'older\n', 1);
  writeLog('2.log', 'a first line that is too long for this\nsecond\nthird\n', 2);
  expect(await collectLogs({ logDir, limits })).toEqual([
    { name: '2.log', truncated: true, lines: ['second', 'third'] },
  ]);
  writeLog('2.log', 'one\r\ntwo\r\n\r\nthree\r\n', 2);
  writeLog('3.log', '', 3);
  expect(await collectLogs({ logDir, limits })).toEqual([
    { name: '3.log', truncated: false, lines: [] },
    { name: '2.log', truncated: false, lines: ['one', 'two', 'three'] },
    { name: '1.log', truncated: false, lines: ['older'] },
  ]);
  expect(await collectLogs({ logDir: path.join(logDir, 'none'), limits: LOG_LIMITS })).toEqual([]);
});

it('keeps the last fifty crashes of this run', () => {
  const crashes = createCrashEventLog();
  const listeners = new Map<string, (...args: unknown[]) => void>();
  const app = { on: (name: string, listener: () => void) => listeners.set(name, listener) };
  const log = vi.fn();
  // Only `on` is used.
  for (let times = 0; times < 2; times += 1) crashes.attach(app as never, { log });
  for (let exitCode = 0; exitCode <= 50; exitCode += 1) {
    listeners.get('render-process-gone')?.({}, { getType: () => 'webview' }, { exitCode });
  }
  expect(crashes.list()).toHaveLength(50);
  expect(crashes.list()[0]).toMatchObject({ exitCode: 1, webContentsType: 'webview' });
  expect(log).toHaveBeenCalledTimes(51);
});

it('takes a note that says something', () => {
  const homeDir = '/home/nora';
  expect(whatHappenedFile('  \n', { homeDir })).toBeNull();
  expect(whatHappenedFile(' Wrote to a@b.example ', { homeDir })?.content).toBe(
    'Wrote to [email]\n',
  );
  expect(whatHappenedFile('so '.repeat(10_000), { homeDir })?.content).toHaveLength(20_001);
  expect(defaultBundleName(new Date(2025, 1, 3, 9, 5))).toBe(
    'lumivane-desktop-report-2025-02-03-0905.zip',
  );
});
