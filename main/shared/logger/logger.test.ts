import type { LogLevel, LogRecord } from '@common/logging/records';
import {
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createLogger, type Logger } from './logger';

let home: string;
let directory: string;
let logger: Logger;

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-01T23:59:58.000Z') });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  home = mkdtempSync(path.join(tmpdir(), 'logger-'));
  directory = path.join(home, 'user data', 'Logs');
  logger = createLogger({ directory, levels: ['INFO', 'WARN', 'ERROR'] });
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(home, { recursive: true, force: true });
});

function record(message: string, level: LogLevel = 'INFO'): LogRecord {
  return { timestamp: new Date().toISOString(), level, component: 'Test', message, data: null };
}

function files(): string[] {
  return readdirSync(directory).sort();
}

function lines(name: string): string[] {
  return readFileSync(path.join(directory, name), 'utf8').split('\n').slice(0, -1);
}

describe('levels', () => {
  it.each<[string, LogLevel[], string[]]>([
    ['the given levels', ['INFO', 'WARN', 'ERROR'], ['INFO', 'WARN', 'ERROR']],
    ['warnings and errors always', [], ['WARN', 'ERROR']],
    ['everything when asked', ['DEBUG', 'INFO'], ['DEBUG', 'INFO', 'WARN', 'ERROR']],
  ])('writes %s', async (_name, active, written) => {
    logger.setLogLevels(active);
    for (const level of ['DEBUG', 'INFO', 'WARN', 'ERROR'] as const) logger.log(level, 'Test', 'x');
    expect((await logger.readLog()).map((entry) => entry.level)).toEqual(written);
  });
});

describe('batches', () => {
  it('appends five seconds after the first record, or at the hundredth', () => {
    for (let n = 1; n <= 99; n++) logger.writeLog(record(`${n}`));
    vi.advanceTimersByTime(1000);
    expect(() => files()).toThrow();
    logger.writeLog(record('100'));
    expect(lines('2026-03-01.log')).toHaveLength(100);

    logger.writeLog(record('next'));
    vi.advanceTimersByTime(5000);
    expect(lines('2026-03-02.log')).toEqual(['2026-03-01T23:59:59.000Z [INFO] [Test] next']);
  });

  it('keeps the lines of a disk that refuses them, and writes them in order later', () => {
    writeFileSync(path.join(home, 'user data'), 'in the way');
    for (let n = 1; n <= 150; n++) logger.writeLog(record(`${n}`));
    expect(console.error).toHaveBeenCalledTimes(1);

    rmSync(path.join(home, 'user data'));
    vi.advanceTimersByTime(5000);
    const messages = lines('2026-03-02.log').map((line) => line.split(' ').at(-1));
    expect(messages).toEqual(Array.from({ length: 150 }, (_, index) => `${index + 1}`));
  });

  it('takes records that are no records without failing the writer', () => {
    expect(() => logger.writeLog(undefined as unknown as LogRecord)).not.toThrow();
    const circular: Record<string, unknown> = {};
    circular.self = circular;
    expect(() => logger.log('INFO', 'Test', 'circular', circular)).not.toThrow();
  });
});

it.each([
  { size: 10_485_760, expected: ['2026-03-01.log'] },
  { size: 10_485_761, expected: ['2026-03-01.log', 'rotated-2026-03-01T23-59-58-000Z.log'] },
])('sets a day file of $size bytes aside when it is too large', ({ size, expected }) => {
  logger.writeLog(record('before'));
  logger.flushSync();
  truncateSync(path.join(directory, '2026-03-01.log'), size);
  // Another run of the app looks at the size with its first lines.
  const nextRun = createLogger({ directory, levels: [] });
  nextRun.writeLog(record('after', 'WARN'));
  nextRun.flushSync();
  expect(files()).toEqual(expected);
});

describe('the day file', () => {
  it('is read back as the records written, less lines of another form', async () => {
    const plain = record('Started');
    const withData = { ...record('Saved | twice'), data: '{"keys":["theme"],"text":"a | b"}' };
    const withLineSeparator = record('Opened "Plan\u2028of [May] [June] .odt"');
    logger.writeLog(plain);
    logger.writeLog(record('two\nlines'));
    logger.writeLog(withData);
    logger.writeLog(withLineSeparator);
    expect(await logger.readLog()).toEqual([plain, record('two'), withData, withLineSeparator]);
  });

  it('is archived with every line so far, and goes on empty', async () => {
    expect(logger.archiveLog()).toBeNull();
    logger.writeLog(record('old'));
    const archive = logger.archiveLog();
    logger.writeLog(record('new'));
    expect(archive).toBe(path.join(directory, 'archive-2026-03-01T23-59-58-000Z.log'));
    expect(lines(path.basename(archive ?? ''))).toHaveLength(1);
    expect((await logger.readLog()).map((entry) => entry.message)).toEqual(['new']);
  });

  it('is cleared together with the lines that wait', async () => {
    expect(logger.clearLog()).toEqual({ success: true, message: 'Log file does not exist' });
    logger.writeLog(record('written'));
    logger.flushSync();
    logger.writeLog(record('waiting'));
    expect(logger.clearLog()).toEqual({ success: true, path: logger.getLogPath() });
    expect(await logger.readLog()).toEqual([]);
  });
});
