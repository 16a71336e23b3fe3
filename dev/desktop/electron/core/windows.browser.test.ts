import { BrowserWindow, ipcMain, Menu, webContents, WebContentsView } from 'electron';
import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { runControl } from '../../controls';
import { startBrowser } from './browser-fixture';
import type { BrowserFixture } from './browser-fixture';
import { currentEngine } from './engine';
import { dispatchInput } from './input';
import type { KeyModifier } from './input';

const GUARDED = `<script>onbeforeunload = (event) => event.preventDefault()</script>`;
/** Long enough for a page to do what it must not do. */
const QUIET_MS = 400;

let fixture: BrowserFixture;
let preload: string;

beforeAll(async () => {
  fixture = await startBrowser({
    '/': '<a href="/away" style="font-size: 60px">away</a>',
    '/away': 'away',
    '/frame': '<iframe src="/away"></iframe>',
    '/slow': '<p>slow<img src="/pending">',
    '/pending': () => undefined,
  });
  preload = fixture.file(
    'preload.cjs',
    `const { contextBridge, ipcRenderer } = require('electron');
    contextBridge.exposeInMainWorld('say', (text) => ipcRenderer.send('said', text));`,
  );
});
afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  ipcMain.removeAllListeners();
  Menu.setApplicationMenu(null);
});
afterAll(() => fixture.end());

/** What the pages said to the app since then. */
function listen(): string[] {
  const said: string[] = [];
  ipcMain.on('said', (_event, text: string) => void said.push(text));
  return said;
}

async function openLocal(body: string): Promise<BrowserWindow> {
  const window = new BrowserWindow({ width: 400, height: 300, webPreferences: { preload } });
  await window.loadFile(fixture.file('page.html', `<!doctype html><title>Local</title>${body}`));
  return window;
}

async function click(
  window: BrowserWindow,
  {
    button = 'left',
    modifiers = [] as KeyModifier[],
  }: { button?: 'left' | 'middle'; modifiers?: KeyModifier[] } = {},
): Promise<void> {
  for (const type of ['mouseDown', 'mouseUp'] as const)
    await dispatchInput(window.id, { type, x: 30, y: 40, button, modifiers });
}

test('a destroyed window takes its page along without a word; a closed one lets it speak', async () => {
  const lastWord = `<script>onpagehide = () => say('bye')</script>`;
  const said = listen();
  const destroyed = await openLocal(lastWord);
  const page = destroyed.webContents;
  const end = once(page, 'destroyed');
  destroyed.destroy();
  expect([destroyed.isDestroyed(), page.isDestroyed()]).toEqual([true, false]);
  expect(() => destroyed.webContents).toThrow('Object has been destroyed');
  await end;
  await pause(QUIET_MS);
  expect(said).toEqual([]);

  const closed = await openLocal(lastWord);
  closed.close();
  await expect.poll(() => said).toEqual(['bye']);
});

test('a guarded page holds on to a window that a person closes, not to one that the app ends', async () => {
  const window = await openLocal(GUARDED);
  const asked = once(window.webContents, 'will-prevent-unload');
  window.close();
  await asked;
  expect(window.isDestroyed()).toBe(false);
  window.webContents.close();
  await once(window, 'closed');
});

test('a guarded page that stays has stopped loading', async () => {
  const { id, webContents: page } = await openLocal(GUARDED);
  await expect.poll(() => page.isLoading()).toBe(false);
  // Only a page that somebody uses may hold on.
  await dispatchInput(id, { type: 'keyDown', key: 'a' });
  await expect(page.loadURL(`${fixture.origin}/away`)).rejects.toThrow('ERR_FAILED');
  expect(page.isLoading()).toBe(false);
});

test.each([
  ['lets pass', '', ['page', 'menu']],
  ['keeps', 'event.preventDefault();', ['page']],
])('the menu hears of a key that the page %s: %s', async (_name, keep, wanted) => {
  const said = listen();
  const menu = [{ label: 'Jump', accelerator: 'Ctrl+J', click: () => void said.push('menu') }];
  Menu.setApplicationMenu(Menu.buildFromTemplate([{ label: 'Go', submenu: menu }]));
  const window = await openLocal(`<script>onkeydown = (event) => { ${keep} say('page') }</script>`);
  await dispatchInput(window.id, { type: 'keyDown', key: 'j', modifiers: ['control'] });
  await expect.poll(() => said).toEqual(wanted);
});

test('a window that comes back gives its own page the keyboard, and a page brings its window', async () => {
  const window = await openLocal('<input>');
  const view = new WebContentsView();
  view.setBounds({ x: 0, y: 100, width: 400, height: 200 });
  window.contentView.addChildView(view);
  await view.webContents.loadURL(`${fixture.origin}/away`);
  expect(view.webContents.isFocused()).toBe(true);
  await runControl('focusOtherApp', []);
  window.focus();
  expect([window.webContents.isFocused(), view.webContents.isFocused()]).toEqual([true, false]);

  const other = new BrowserWindow();
  view.webContents.focus();
  expect([other.isFocused(), window.isFocused(), view.webContents.isFocused()]).toEqual([
    false,
    true,
    true,
  ]);
});

test('a modal window keeps clicks from its parent', async () => {
  const said = listen();
  const parent = await openLocal(`<script>onmousedown = () => say('pressed')</script>`);
  const modal = new BrowserWindow({ parent, modal: true });
  await click(parent);
  expect([parent.isEnabled(), modal.isFocused()]).toEqual([false, true]);
  modal.destroy();
  await click(parent);
  await expect.poll(() => said).toEqual(['pressed']);
});

test.each<[string, Parameters<typeof click>[1], string]>([
  ['Ctrl', { modifiers: ['control'] }, 'background-tab'],
  ['Ctrl and Shift', { modifiers: ['control', 'shift'] }, 'foreground-tab'],
  ['Shift', { modifiers: ['shift'] }, 'new-window'],
  ['the middle button', { button: 'middle' }, 'background-tab'],
])('a link clicked with %s is the app’s to open', async (_name, how, disposition) => {
  const window = new BrowserWindow();
  await window.loadURL(fixture.origin);
  const asked = new Promise((resolve) =>
    window.webContents.setWindowOpenHandler((details) => {
      resolve(details);
      return { action: 'deny' };
    }),
  );
  await click(window, how);
  expect(await asked).toMatchObject({ url: `${fixture.origin}/away`, disposition, features: '' });
  const left = async (): Promise<number> => {
    const { targetInfos } = (await currentEngine()?.browser.send('Target.getTargets')) as {
      targetInfos: { type: string }[];
    };
    return targetInfos.filter(({ type }) => type === 'page').length;
  };
  await expect.poll(left).toBe(webContents.getAllWebContents().length);
});

test('a window that a page opens is asked for in its words', async () => {
  const page = new BrowserWindow().webContents;
  await page.loadURL(fixture.origin);
  const asked: string[] = [];
  page.setWindowOpenHandler(({ features }) => {
    asked.push(features);
    return { action: 'deny' };
  });
  const features = ['popup', 'WIDTH=300, height=200'];
  for (const words of features)
    await page.executeJavaScript(`open('/away', '', ${JSON.stringify(words)}) && 0`, true);
  expect(asked).toEqual(features);
});

test('a window that a page opened ends with that page', async () => {
  const window = new BrowserWindow();
  await window.loadURL(fixture.origin);
  const created = once(window.webContents, 'did-create-window') as Promise<[BrowserWindow]>;
  void window.webContents.executeJavaScript(`open('/away') && 0`, true);
  const [opened] = await created;
  window.destroy();
  await expect.poll(() => opened.isDestroyed()).toBe(true);
});

test('scripts beside a page wait until it has loaded, and its address is the last one reached', async () => {
  const page = new BrowserWindow().webContents;
  expect(page.getURL()).toBe('');
  page.loadURL(`${fixture.origin}/slow`).catch(() => undefined);
  await once(page, 'dom-ready');
  const late = page.executeJavaScriptInIsolatedWorld(7, [{ code: '"ran"' }]);
  expect(await page.mainFrame.executeJavaScript('1')).toBe(1);
  expect(await Promise.race([late, pause(QUIET_MS, 'waits')])).toBe('waits');
  page.loadURL(`${fixture.origin}/pending`).catch(() => undefined);
  expect(page.getURL()).toBe(`${fixture.origin}/slow`);
});

test('a link to mail in an embedded frame asks whether it may leave the app', async () => {
  const page = new BrowserWindow().webContents;
  await page.loadURL(`${fixture.origin}/frame`);
  const asked = new Promise((resolve) =>
    page.session.setPermissionRequestHandler((_page, permission, answer, details) => {
      if (permission === 'openExternal') resolve(details);
      answer(false);
    }),
  );
  void page.mainFrame.frames[0]?.executeJavaScript(`location.href = 'mailto:a@b.example'`, true);
  expect(await asked).toMatchObject({ externalURL: 'mailto:a@b.example', isMainFrame: false });
});
