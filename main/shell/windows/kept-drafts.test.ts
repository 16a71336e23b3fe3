import { app } from 'electron';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, describe, expect, it, vi } from 'vitest';

const log = vi.hoisted(() => vi.fn());
vi.mock('@main/shared/logger', () => ({ log, flushSync: vi.fn() }));

const folder = mkdtempSync(path.join(tmpdir(), 'kept-drafts-'));
const file = path.join(folder, 'quick-add-task.json');
app.setPath('userData', folder);
const { keptDrafts } = await import('./kept-drafts');
const { quickAddTask: task } = keptDrafts;
afterAll(() => rmSync(folder, { recursive: true }));

it('answers once the disk has the text, or a later one that overtook it', async () => {
  const texts = ['typed', 'on its way', 'sent'];
  const isThere = texts.map(async (text, place) => {
    const isKept = await task.keep(text);
    return isKept && texts.indexOf(readFileSync(file, 'utf8')) >= place;
  });
  expect(await Promise.all(isThere)).toEqual([true, true, true]);
});

it('says so when the disk refuses the text, writes it later, and lets the app quit', async () => {
  rmSync(file);
  mkdirSync(file);
  expect([await task.keep('typed'), task.isUnsaved]).toEqual([false, true]);
  log.mockClear();
  app.emit('will-quit');
  expect(log).toHaveBeenCalledOnce();

  rmSync(file, { recursive: true });
  expect([await task.keep('typed'), task.isUnsaved]).toEqual([true, false]);
  expect(readFileSync(file, 'utf8')).toBe('typed');
});

it('forgets what was sent as soon as the disk lets it, also without the window', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  rmSync(file);
  mkdirSync(path.join(file, 'in the way'), { recursive: true });
  expect(await task.keep(null)).toBe(false);
  rmSync(file, { recursive: true });
  writeFileSync(file, 'typed');
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  await expect.poll(() => existsSync(file)).toBe(false);
});

describe('a file that no window could read', () => {
  const draft = '["typed before"]';
  const aside = (name: string): string[] =>
    readdirSync(folder)
      .filter((other) => other.startsWith(`${name}.unreadable-`))
      .map((other) => readFileSync(path.join(folder, other), 'utf8'));

  it.each([
    ['quickLogTime', 'quick-log-time.json', '["typed bef'],
    ['sentTimeLogs', 'sent-time-logs.json', 'null'],
  ] as const)('is kept before %s is written, also at the very end', async (name, file, damaged) => {
    writeFileSync(path.join(folder, file), damaged);
    const kept = keptDrafts[name];
    expect(await kept.read()).toBeNull();
    expect(await kept.keep(null)).toBe(true);
    expect(readFileSync(path.join(folder, file), 'utf8')).toBe(damaged);

    expect(await kept.read()).toBeNull();
    const isKept = kept.keep('["new"]');
    if (name === 'sentTimeLogs') app.emit('will-quit');
    expect(await isKept).toBe(true);
    expect(readFileSync(path.join(folder, file), 'utf8')).toBe('["new"]');
    expect(aside(file)).toEqual([damaged]);
  });

  it('is read again while it may only be busy', async () => {
    const busy = path.join(folder, 'log-time.json');
    mkdirSync(busy);
    expect(await keptDrafts.logTime.read()).toBeNull();
    rmSync(busy, { recursive: true });
    writeFileSync(busy, draft);
    expect(await keptDrafts.logTime.read()).toBe(draft);
    expect(await keptDrafts.logTime.keep('["new"]')).toBe(true);
    expect(aside('log-time.json')).toEqual([]);
  });
});

it('answers what a page can read, also when an editor has put a byte-order mark before it', async () => {
  writeFileSync(path.join(folder, 'send-feedback.json'), '\uFEFF["typed before"]');
  expect(await keptDrafts.sendFeedback.read()).toBe('["typed before"]');
});
