import type { IpcMainEvent } from 'electron';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { handle, listen, raiseInternally, sendToPage } from '@main/shared/registration';

const main = vi.hoisted(() => ({
  log: vi.fn(),
  handlers: new Map<string, (...args: unknown[]) => unknown>(),
  listeners: new Map<string, ((...args: unknown[]) => void)[]>(),
}));

vi.mock('@main/shared/logger', () => ({ log: main.log, loggableUrl: (url: string) => url }));
vi.mock('electron', () => ({
  app: { getAppPath: () => '/opt/desk top/app' },
  ipcMain: {
    handle: (channel: string, handler: () => unknown) => main.handlers.set(channel, handler),
    on(channel: string, listener: () => void) {
      main.listeners.set(channel, [...(main.listeners.get(channel) ?? []), listener]);
    },
  },
}));

const ownPage = 'file:///opt/desk%20top/app/renderer/settings-window/index.html?tab=about#top';

function from(url: string, parent: object | null = null) {
  return { senderFrame: { url, parent }, sender: { isDestroyed: () => false, getURL: () => url } };
}

/** A frame that went away; its page may still be there. */
function fromLostFrame(url: string, isDestroyed = false) {
  return { senderFrame: null, sender: { isDestroyed: () => isDestroyed, getURL: () => url } };
}

function send(channel: string, event: object, ...args: unknown[]) {
  for (const listener of main.listeners.get(channel) ?? []) listener(event, ...args);
}

beforeEach(() => {
  main.log.mockClear();
  main.handlers.clear();
  main.listeners.clear();
});

describe('who is answered', () => {
  it.each([
    ['a page of the app', from(ownPage), true],
    ['a page whose frame just went away', fromLostFrame(ownPage), true],
    ['a page that is gone', fromLostFrame(ownPage, true), false],
    ['a frame inside a page', from(ownPage, {}), false],
    ['a page of the service', from('https://site.lumivane.example/renderer/x.html'), false],
    ['another file', from('file:///home/me/Downloads/index.html'), false],
    ['a file that climbs out', from('file:///opt/desk%20top/app/renderer/../index.html'), false],
    ['a folder of a like name', from('file:///opt/desk%20top/app/renderer-x/index.html'), false],
    ['an address that is no path', from('file:///opt/desk%20top/app/renderer/a%2Fb'), false],
  ])('%s', async (_who, event, isAnswered) => {
    const heard = vi.fn();
    handle('get-app-version', () => '3.1.9');
    listen('app-exit', heard);

    const answer = (async () => main.handlers.get('get-app-version')?.(event))();
    send('app-exit', event);

    if (isAnswered) await expect(answer).resolves.toBe('3.1.9');
    else await expect(answer).rejects.toThrow();
    expect(heard).toHaveBeenCalledTimes(isAnswered ? 1 : 0);
    const warnings = main.log.mock.calls.filter(([level]) => level === 'WARN');
    expect(warnings).toHaveLength(isAnswered ? 0 : 2);
  });
});

it('notes why a request failed, and fails it', async () => {
  handle('get-app-version', () => {
    throw new Error('unknown');
  });
  await expect(main.handlers.get('get-app-version')?.(from(ownPage))).rejects.toThrow('unknown');
  const data = { channel: 'get-app-version', error: 'Error: unknown' };
  expect(main.log).toHaveBeenCalledWith('ERROR', 'IPC', expect.any(String), data);
});

it('survives a listener that fails, and still calls the others', async () => {
  const other = vi.fn();
  listen('account-deleted', ({ sender }, deletion) => {
    throw new Error(`${deletion.deletedAccountUuid} ${typeof sender}`);
  });
  listen('account-deleted', other);
  send('account-deleted', from(ownPage), { deletedAccountUuid: 'a' });
  expect(other).toHaveBeenCalledOnce();
  await vi.waitFor(() =>
    expect(main.log).toHaveBeenCalledWith('ERROR', 'IPC', expect.any(String), {
      channel: 'account-deleted',
      error: 'Error: a object',
    }),
  );
});

it('lets the main process raise a message without a sender', () => {
  const heard = vi.fn<(event: IpcMainEvent | null, ...args: unknown[]) => void>();
  listen('open-add-account-window', heard);
  raiseInternally('open-add-account-window', null, { inApp: true });
  expect(heard).toHaveBeenCalledWith(null, null, { inApp: true });
});

it('sends nothing to a page that is gone', () => {
  const page = { isDestroyed: () => true, send: vi.fn() };
  sendToPage(page as never, 'timer-deleted', '12');
  sendToPage(null, 'timer-deleted', '12');
  expect(page.send).not.toHaveBeenCalled();
});
