import { app, BrowserWindow, ipcMain, session, WebContentsView } from 'electron';
import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { runControl } from '../../controls';
import { recordEvents } from './browser-fixture';
import { readSetCookie } from './sessions/cookie-format';
import { LaunchLock } from './app/launch-lock';
import { matchesFilter } from './sessions/web-request';

/** What each test hooks on the one `app`. */
const hooked: (() => void)[] = [];

function onApp(name: string, listener: (event: Electron.Event) => void): void {
  const emitter = app as NodeJS.EventEmitter;
  emitter.on(name, listener);
  hooked.push(() => emitter.off(name, listener));
}

afterEach(() => {
  for (const leave of hooked.splice(0)) leave();
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});

describe('without a browser', () => {
  test('a page is an empty document that loads at once, with the usual events', async () => {
    const window = new BrowserWindow({ show: false });
    const seen = recordEvents(window.webContents, [
      'did-start-loading',
      'did-start-navigation',
      'did-navigate',
      'dom-ready',
      'did-finish-load',
      'did-stop-loading',
    ]);
    const ready = vi.fn();
    window.once('ready-to-show', ready);
    await window.loadFile('renderer/page/index.html');
    await Promise.resolve();
    expect(seen).toHaveLength(6);
    expect(ready).toHaveBeenCalled();
    expect(window.webContents.getURL()).toMatch(/^file:.*\/renderer\/page\/index\.html$/);
    expect(await window.webContents.executeJavaScript('document.title')).toBeUndefined();
  });

  test('a destroyed window is never ready to show, though its page may still paint', () => {
    const window = new BrowserWindow({ show: false });
    const page: NodeJS.EventEmitter = window.webContents;
    const ready = vi.fn();
    window.once('ready-to-show', ready);
    window.destroy();
    page.emit('first-paint');
    expect(ready).not.toHaveBeenCalled();
  });

  test('cookies are kept in memory', async () => {
    const { cookies } = session.fromPartition('memory');
    await cookies.set({ url: 'https://a.example/x', name: 'one', value: '1', domain: 'a.example' });
    await cookies.set({ url: 'https://a.example/x', name: 'two', value: '2', secure: true });
    expect(await cookies.get({ url: 'https://www.a.example/' })).toMatchObject([
      { name: 'one', domain: '.a.example', hostOnly: false, sameSite: 'lax' },
    ]);
    await cookies.remove('https://a.example/', 'one');
    expect((await cookies.get({})).map((cookie) => cookie.name)).toEqual(['two']);
  });
});

describe('the end of the app', () => {
  const steps = ['before-quit', 'window-all-closed', 'will-quit', 'quit'];

  function recordEnd(): string[] {
    const seen: string[] = [];
    for (const step of steps) onApp(step, () => seen.push(step));
    return seen;
  }

  test('can be refused by the app and by a window', async () => {
    const window = new BrowserWindow();
    const seen = recordEnd();
    const keep = (event: Electron.Event): void => event.preventDefault();
    (app as NodeJS.EventEmitter).once('before-quit', keep);
    app.quit();
    expect(seen).toEqual(['before-quit']);
    window.once('close', keep);
    app.quit();
    await Promise.resolve();
    expect(seen).toEqual(['before-quit', 'before-quit']);
    expect(window.isDestroyed()).toBe(false);
  });

  test('closes the windows between before-quit and will-quit', async () => {
    const window = new BrowserWindow();
    const seen = recordEnd();
    window.on('close', () => seen.push('close'));
    const over = new Promise((resolve) => window.on('closed', () => resolve(seen.push('closed'))));
    app.quit();
    await over;
    expect(seen).toEqual(['before-quit', 'close', 'closed', 'will-quit', 'quit']);
  });
});

describe('windows', () => {
  test('tell what happens to them as the system does', async () => {
    const window = new BrowserWindow({ width: 500, height: 400, minWidth: 300, show: false });
    const names = ['show', 'hide', 'focus', 'blur', 'resize', 'move', 'maximize', 'unmaximize'];
    const seen = recordEvents(window, [...names, 'minimize', 'restore']);
    const step = (run: () => void): string[] => {
      run();
      return seen.splice(0);
    };
    const normal = window.getBounds();
    expect(step(() => window.maximize())).toEqual(['show', 'focus', 'resize', 'move', 'maximize']);
    expect(window.getNormalBounds()).toEqual(normal);
    expect(step(() => window.minimize())).toEqual(['blur', 'minimize']);
    expect(step(() => window.restore())).toEqual(['focus', 'restore']);
    expect(step(() => window.unmaximize())).toEqual(['resize', 'move', 'unmaximize']);
    expect(window.getBounds()).toEqual(normal);
    expect(step(() => window.setSize(100, 400))).toEqual(['resize']);
    expect(window.getSize()).toEqual([300, 400]);
    await runControl('focusOtherApp', []);
    expect(step(() => window.hide())).toEqual(['blur', 'hide']);
  });

  test('hand the keyboard to a modal child, and back when it ends', () => {
    const parent = new BrowserWindow();
    const child = new BrowserWindow({ parent, modal: true });
    parent.focus();
    expect(BrowserWindow.getFocusedWindow()).toBe(child);
    child.destroy();
    expect(BrowserWindow.getFocusedWindow()).toBe(parent);
  });

  test('find an embedded page only while its view is attached', () => {
    const window = new BrowserWindow();
    const view = new WebContentsView();
    window.contentView.addChildView(view);
    expect(BrowserWindow.fromWebContents(view.webContents)).toBe(window);
    window.contentView.removeChildView(view);
    expect(BrowserWindow.fromWebContents(view.webContents)).toBeNull();
  });
});

test('a message handler stands alone on its channel', () => {
  ipcMain.handle('only', () => 1);
  expect(() => ipcMain.handle('only', () => 2)).toThrow("second handler for 'only'");
  ipcMain.removeHandler('only');
  ipcMain.handle('only', () => 3);
  ipcMain.removeHandler('only');
});

test('a second launch hands over its arguments, and a dead holder blocks nobody', async () => {
  const userData = mkdtempSync(path.join(tmpdir(), 'lock-'));
  const { pid } = spawnSync(process.execPath, ['--version']);
  writeFileSync(path.join(userData, 'running-app.json'), JSON.stringify({ pid, startedAt: '' }));
  const first = new LaunchLock(userData);
  const launched = new Promise((resolve) => expect(first.take(resolve)).toBe(true));
  const launch = { argv: ['app', 'link'], workingDirectory: '/', additionalData: null };
  new LaunchLock(userData).handOver(launch);
  expect(await launched).toEqual(launch);
  first.release();
  rmSync(userData, { recursive: true });
});

test.each([
  ['*://*/*launchpad/tokenauth*', 'https://a.example/x/launchpad/tokenauth?c=1', true],
  ['*://*/*launchpad/tokenauth*', 'https://a.example/x', false],
  ['https://*.example.com/*', 'https://example.com/a', true],
  ['https://*.example.com/*', 'https://example.com.evil/a', false],
  ['http://localhost/*', 'http://localhost:3000/any', true],
  ['http://localhost:80/*', 'http://localhost:3000/any', false],
  ['https://a.example/Tasks*', 'https://a.example/tasks', false],
  ['file:///*', 'file:///a/b', true],
])('the filter %s takes %s: %s', (pattern, url, taken) => {
  expect(matchesFilter({ urls: [pattern] }, url, 'mainFrame')).toBe(taken);
});

test.each(['http://localhost', 'file://', '*', 'https://*', 'nonsense'])(
  'a hook for "%s" is refused, since it would hear of nothing',
  (pattern) => {
    const { webRequest } = session.fromPartition('patterns');
    expect(() => webRequest.onCompleted({ urls: [pattern] }, () => undefined)).toThrow(
      'Invalid url pattern',
    );
  },
);

test.each([
  ['a=b; Domain=example.com; Path=/x', { domain: '.example.com', path: '/x', expires: -1 }],
  [
    'a=b=c; Max-Age=0; SameSite=none',
    { domain: 'www.example.com', value: 'b=c', sameSite: 'None' },
  ],
  ['a=b; Domain=other.com', undefined],
])('reads the cookie "%s"', (header, wanted) => {
  const cookie = readSetCookie(header, new URL('https://www.example.com/a/b'));
  if (wanted) expect(cookie).toMatchObject(wanted);
  else expect(cookie).toBeUndefined();
});
