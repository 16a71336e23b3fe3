import { messageChannels, requestChannels } from '@common/bridge/wire';
import { registerAddAccount } from '@main/accounts/sign-in';
import type { IpcContext } from '@main/shell/contexts';
import { createIpcContext, type ContextParts } from '@main/shell/lifecycle/start/ipc-context';
import type { SmallWindows } from '@main/shell/windows/small-windows';
import { ipcMain } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import { registerIpcHandlers } from './index';

/** Registered by their owners: the updater when it starts, windows when the first of them opens. */
const registeredLater = [
  /^updater-/,
  /^app-prompt:/,
  /^(account-menu|command-palette|downloads-overlay|find-bar|toast-overlay|tab-menu)-/,
  /^(graceful-shutdown|save-texts)-(join|complete)$/,
];

/** Stands for every object of the context: handlers read it only when they are called. */
const anything: unknown = new Proxy(() => anything, {
  get: (_target, key) => (key === 'path' ? '/data/timer.db' : anything),
});

afterEach(() => vi.restoreAllMocks());

it('answers every operation that pages can call', () => {
  const handled = vi.spyOn(ipcMain, 'handle').mockReturnValue();
  const heard = vi.spyOn(ipcMain, 'on').mockReturnValue(ipcMain);
  registerIpcHandlers(anything as IpcContext, anything as SmallWindows);
  registerAddAccount({ addAccount: vi.fn() });

  const answered = new Set([...handled.mock.calls, ...heard.mock.calls].map(([name]) => name));
  const unanswered = [...requestChannels, ...messageChannels].filter(
    (name) => !answered.has(name) && !registeredLater.some((family) => family.test(name)),
  );
  expect(unanswered).toEqual([]);
});

it('looks at what the start creates later only when a page asks', () => {
  vi.spyOn(ipcMain, 'handle').mockReturnValue();
  vi.spyOn(ipcMain, 'on').mockReturnValue(ipcMain);
  const context = createIpcContext(anything as ContextParts);
  const lookedAt: string[] = [];
  for (const [name, { get }] of Object.entries(Object.getOwnPropertyDescriptors(context))) {
    if (get) Object.defineProperty(context, name, { get: () => lookedAt.push(name) });
  }
  registerIpcHandlers(context, anything as SmallWindows);
  expect(lookedAt).toEqual([]);
});
