import type { TabToSave } from '@common/tabs/records';
import type { IpcContext } from '@main/shell/contexts';
import { createTestParts } from '@main/tabs/testing';
import { BrowserWindow, clipboard } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { register } from './tab-window';

const heard = vi.hoisted(
  () => new Map<string, (event: { sender: unknown }, payload?: unknown) => unknown>(),
);
vi.mock('@main/shared/registration', async (original) => ({
  ...(await original()),
  listen: (channel: string, listener: () => unknown) => heard.set(channel, listener),
  handle: (channel: string, handler: () => unknown) => heard.set(channel, handler),
}));

const saveAccountTabState = vi.fn();
const log = vi.fn();
const toasts = { show: vi.fn(() => 1), hide: vi.fn() };
const commandPalette = { open: vi.fn(async () => {}), select: vi.fn() };
const pasteLinks = { pasteLanded: vi.fn(async () => {}), noteCopied: vi.fn() };
const parts = createTestParts({ fakes: { toasts, commandPalette, pasteLinks } });
const strip = parts.window?.webContents;
const anotherPage = new BrowserWindow().webContents;
let isOpen = true;

const send = async (channel: string, payload?: unknown, sender: unknown = strip) =>
  heard.get(channel)?.({ sender }, payload);

register({
  logger: { log },
  tabStateManager: { saveAccountTabState, getAccountTabState: () => null },
  tabWindowManager: { parts, isValid: () => isOpen },
  tabWindow: parts.window,
  // What these handlers use of the context.
} as unknown as IpcContext);

beforeEach(() => {
  vi.clearAllMocks();
  isOpen = true;
  parts.state.accountUuid = 'a';
  parts.state.initialUrl = 'https://acme.lumivane.example/';
});

it('takes from the strip’s own page alone what no other page may ask', async () => {
  const messages = [
    'tab-window-toast',
    'tab-window-toast-hide',
    'tab-bar-paste-link',
    'command-palette-request-open',
  ];
  const operations = [toasts.show, toasts.hide, pasteLinks.pasteLanded, commandPalette.open];
  for (const channel of messages) await send(channel, { key: 'k' }, anotherPage);
  await send('command-palette-select', { id: 'quit' }, strip);
  for (const operation of [...operations, commandPalette.select]) {
    expect(operation).not.toHaveBeenCalled();
  }
  for (const channel of messages) await send(channel, { key: 'k' });
  for (const operation of operations) expect(operation).toHaveBeenCalledOnce();
});

it('saves the strip’s tabs for the account that the window shows', async () => {
  const tabs = [{ id: '1', url: 'https://outside.example/' } as TabToSave];
  const state = { tabs, activeTabId: '1' };
  await send('save-tab-state', { ...state, accountUuid: null });
  expect(log).toHaveBeenCalledWith('WARN', 'Main', expect.stringContaining('missing accountUuid'));
  await send('save-tab-state', { ...state, accountUuid: 'b' });
  expect(saveAccountTabState).not.toHaveBeenCalled();
  await send('save-tab-state', { ...state, accountUuid: 'a' });
  expect(saveAccountTabState).toHaveBeenLastCalledWith('a', [{ id: '1', url: '' }], '1');

  // The window went first, and saved them itself.
  isOpen = false;
  await send('save-tab-state', { ...state, accountUuid: 'a' });
  expect(saveAccountTabState).toHaveBeenCalledOnce();
});

it('copies a tab’s link, with or without a window, and says how it went', async () => {
  const url = 'https://acme.lumivane.example/app/tasks/1';
  await send('tab-copy-url', { url: '' });
  expect(toasts.show).not.toHaveBeenCalled();
  await send('tab-copy-url', { url });
  expect(toasts.show).toHaveBeenLastCalledWith(expect.objectContaining({ message: 'Link copied' }));
  expect(pasteLinks.noteCopied).toHaveBeenCalledWith(url);

  isOpen = false;
  await send('tab-copy-url', { url: `${url}2` });
  expect(await clipboard.readText()).toBe(`${url}2`);
  expect(toasts.show).toHaveBeenCalledOnce();
});
