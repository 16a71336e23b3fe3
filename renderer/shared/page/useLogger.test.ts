import { createTestBridge } from '@shared/testing/bridge';
import { expect, it, vi } from 'vitest';
import { useLogger } from './useLogger';

const { logEntries, info, error, clearLog, loadLogs } = useLogger();

it('keeps the newest thousand records and hands each to the main logger', async () => {
  const { desktop } = createTestBridge({
    logClear: async () => ({ success: true, path: 'day.log' }),
  });
  for (let count = 0; count <= 1000; count += 1) await info('Test', `Record ${count}`, { count });
  expect(logEntries.value).toHaveLength(1000);
  expect(logEntries.value[0]).toMatchObject({
    level: 'INFO',
    component: 'Test',
    message: 'Record 1000',
    data: '{"count":1000}',
  });
  expect(desktop.logWrite).toHaveBeenCalledTimes(1001);
  await clearLog();
  expect(logEntries.value.map(({ message }) => message)).toEqual(['Log cleared']);
});

it('never fails its caller', async () => {
  const onConsole = vi.spyOn(console, 'error').mockImplementation(() => {});
  const refuse = () => Promise.reject(new Error('closed'));
  createTestBridge({ logWrite: refuse, logRead: refuse });
  const circular: Record<string, unknown> = {};
  circular.self = circular;
  await error('Test', 'Broken', circular);
  expect(logEntries.value[0]).toMatchObject({ message: 'Broken', data: null });
  expect(await loadLogs()).toEqual([]);
  expect(onConsole).toHaveBeenCalledTimes(2);
  onConsole.mockRestore();
});
