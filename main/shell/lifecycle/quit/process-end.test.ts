import { app, dialog } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import { installProcessHandlers } from './process-end';

vi.mock('electron', () => ({ app: { exit: vi.fn() }, dialog: { showErrorBox: vi.fn() } }));

afterEach(() => vi.restoreAllMocks());

/** The handlers that it installs, without installing them on the tests' own process. */
function install(cleanupBeforeQuit: () => Promise<void>) {
  const handlers = new Map<string | symbol, (thrown: unknown) => void>();
  vi.spyOn(process, 'on').mockImplementation((name, handler) => {
    handlers.set(name, handler as (thrown: unknown) => void);
    return process;
  });
  const logger = { log: vi.fn(), flushSync: vi.fn() };
  installProcessHandlers({ logger, cleanupBeforeQuit, isQuitting: () => false });
  return { handlers, logger };
}

it.each([
  ['saves, says so and ends', () => Promise.resolve(), 'Your data has been saved.'],
  [
    'promises nothing when that fails',
    () => Promise.reject(new Error('disk')),
    'has to close. Reopen',
  ],
])('on an error that nobody caught %s', async (_what, cleanUp, words) => {
  const { handlers, logger } = install(cleanUp);
  handlers.get('uncaughtException')?.(new Error('broken'));
  await vi.waitFor(() => expect(app.exit).toHaveBeenCalledWith(1));
  expect(dialog.showErrorBox).toHaveBeenLastCalledWith(
    expect.anything(),
    expect.stringContaining(words),
  );
  expect(logger.log.mock.calls[0]?.[3]).toMatchObject({ message: 'broken' });
  vi.mocked(app.exit).mockClear();
});

it('goes on after a promise that failed unseen', () => {
  const { handlers } = install(() => Promise.resolve());
  handlers.get('unhandledRejection')?.('late');
  expect(app.exit).not.toHaveBeenCalled();
});
