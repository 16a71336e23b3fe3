import { app, BrowserWindow, ipcMain, webContents, WebContentsView } from 'electron';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { runControl } from '../../controls';
import { recordEvents, startBrowser } from './browser-fixture';
import type { BrowserFixture } from './browser-fixture';
import { dispatchInput } from './input';

let fixture: BrowserFixture;
let preload: string;

beforeAll(async () => {
  fixture = await startBrowser({
    '/': '<title>Home</title><body>home <a id="away" href="/away">away</a><iframe src="/inner"></iframe>',
    '/inner': 'inner',
    '/away': '<title>Away</title>away',
    '/moved': (_request, response) => void response.writeHead(302, { location: '/away' }).end(),
  });
  preload = fixture.file(
    'preload.cjs',
    `const { contextBridge, ipcRenderer, webUtils } = require('electron');
    contextBridge.exposeInMainWorld('desktop', {
      invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
      send: (channel, ...args) => ipcRenderer.send(channel, ...args),
      pathOf: (file) => webUtils.getPathForFile(file),
      on(channel, callback) {
        const listener = (_event, ...args) => callback(...args);
        ipcRenderer.on(channel, listener);
        return () => ipcRenderer.removeListener(channel, listener);
      },
    });`,
  );
});

afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
  ipcMain.removeAllListeners();
});

afterAll(() => fixture.end());

/** Loads an address and waits until nothing moves any more. */
async function open(page: Electron.WebContents, url: string): Promise<void> {
  await page.loadURL(url);
  if (page.isLoading()) await once(page, 'did-stop-loading');
}

/** A window that shows a local page with the bridge. */
async function openLocal(body: string): Promise<BrowserWindow> {
  const window = new BrowserWindow({ width: 400, height: 300, webPreferences: { preload } });
  await window.loadFile(fixture.file('page.html', `<!doctype html><title>Local</title>${body}`));
  return window;
}

const openWindow = (webPreferences: Electron.WebPreferences): Electron.WebContents =>
  new BrowserWindow({ webPreferences }).webContents;

async function openPopup(): Promise<Electron.WebContents> {
  const opener = await openLocal('');
  const created = once(opener.webContents, 'did-create-window') as Promise<[BrowserWindow]>;
  void opener.webContents.executeJavaScript(`open('') && 0`, true);
  const [{ webContents: page }] = await created;
  await once(page, 'did-finish-load');
  return page;
}

describe('the bridge of a page', () => {
  test('stands before the page runs, and gives nothing but what was exposed', async () => {
    const window = await openLocal('<script>window.early = typeof desktop.invoke</script>');
    const seen = await window.webContents.executeJavaScript(
      `[early, typeof require, typeof process, typeof messageTheApp, Object.isFrozen(desktop)]`,
    );
    expect(seen).toEqual(['function', 'undefined', 'undefined', 'undefined', true]);
  });

  test('carries values as clones, in both directions', async () => {
    const value = {
      date: new Date(5),
      map: new Map([['a', new Set([1])]]),
      bytes: new Uint8Array([1, 2, 3]),
      missing: undefined,
      big: 12n,
      list: [Number.NaN, -0, null],
    };
    const window = await openLocal('');
    ipcMain.handle('echo', (_event, given: unknown) => {
      expect(given).toEqual(value);
      return given;
    });
    const same = await window.webContents.executeJavaScript(`(async () => {
      const value = { date: new Date(5), map: new Map([['a', new Set([1])]]),
        bytes: new Uint8Array([1, 2, 3]), missing: undefined, big: 12n, list: [NaN, -0, null] };
      const back = await desktop.invoke('echo', value);
      return [back.date.getTime(), back.map.get('a').has(1), back.bytes[2], 'missing' in back,
        back.big === 12n, Object.is(back.list[1], -0)];
    })()`);
    expect(same).toEqual([5, true, 3, true, true, true]);
    ipcMain.removeHandler('echo');
  });

  test.each([
    ['a reactive proxy', 'new Proxy({ a: 1 }, {})'],
    ['a proxy inside', '{ list: [new Proxy({}, {})] }'],
    ['a function', '{ run() {} }'],
    ['an element', 'document.body'],
  ])('refuses %s', async (_name, value) => {
    const window = await openLocal('');
    const result = window.webContents.executeJavaScript(`desktop.send('take', ${value})`);
    await expect(result).rejects.toThrow('An object could not be cloned.');
  });

  test('tells why a request failed', async () => {
    const errors = vi.spyOn(console, 'error').mockReturnValue();
    const window = await openLocal('');
    ipcMain.handleOnce('fail', () => Promise.reject(new Error('No room')));
    for (const [channel, reason] of [
      ['fail', 'Error: No room'],
      ['nobody', "Error: No handler registered for 'nobody'"],
    ]) {
      await expect(
        window.webContents.executeJavaScript(`desktop.invoke('${channel}')`),
      ).rejects.toThrow(`Error invoking remote method '${channel}': ${reason}`);
    }
    errors.mockRestore();
  });

  test('answers no document with what the one before it asked', async () => {
    const { webContents: page } = await openLocal('');
    let answerFirst = (_value: string): void => undefined;
    const asked = new Promise<void>((heard) => {
      ipcMain.handleOnce('ask', () => {
        heard();
        return new Promise((resolve) => (answerFirst = resolve));
      });
    });
    await page.executeJavaScript(`void desktop.invoke('ask')`);
    await asked;
    page.reload();
    await once(page, 'did-finish-load');
    ipcMain.handleOnce('ask', () => {
      answerFirst('late');
      return new Promise((resolve) => setTimeout(resolve, 20, 'own'));
    });
    expect(await page.executeJavaScript(`desktop.invoke('ask')`)).toBe('own');
  });

  test('brings messages to subscribers until they leave', async () => {
    const window = await openLocal('');
    await window.webContents.executeJavaScript(
      `window.got = []; window.leave = desktop.on('news', (n) => { got.push(n); if (n === 2) leave(); }); 0`,
    );
    for (const number of [1, 2, 3]) window.webContents.send('news', number);
    expect(await window.webContents.executeJavaScript('got')).toEqual([1, 2]);
  });
});

describe('navigation', () => {
  const names = [
    'did-start-loading',
    'did-start-navigation',
    'will-navigate',
    'will-redirect',
    'did-navigate',
    'dom-ready',
    'did-finish-load',
    'did-fail-load',
    'did-stop-loading',
  ];

  test("raises a page's own navigation in Electron's order", async () => {
    const { webContents: page } = new BrowserWindow();
    await open(page, `${fixture.origin}/inner`);
    const seen = recordEvents(page, names);
    void page.executeJavaScript(`location.href = '/moved'; 0`, true);
    await once(page, 'did-stop-loading');
    expect(seen).toEqual(names.filter((name) => name !== 'did-fail-load'));
    expect(page.getURL()).toBe(`${fixture.origin}/away`);
    expect(page.navigationHistory.canGoBack()).toBe(true);
  });

  test('stays when the app refuses to let a page go', async () => {
    const { webContents: page } = new BrowserWindow();
    await open(page, `${fixture.origin}/`);
    page.once('will-navigate', (event) => event.preventDefault());
    fixture.requests.length = 0;
    void page.executeJavaScript(`document.querySelector('#away').click()`);
    await once(page, 'did-stop-loading');
    expect(page.getURL()).toBe(`${fixture.origin}/`);
    expect(fixture.requests.map(({ url }) => url)).not.toContain('/away');
    expect(await page.executeJavaScript('document.title')).toBe('Home');
  });

  test('asks before a link with a "#" leaves, and for nothing inside the page', async () => {
    const { webContents: page } = new BrowserWindow();
    await open(page, `${fixture.origin}/`);
    const asked: string[] = [];
    page.on('will-navigate', (event) => {
      asked.push(event.url);
      event.preventDefault();
    });
    await page.executeJavaScript(`location.hash = 'here'`);
    void page.executeJavaScript(`location.href = '/away#there'; 0`, true);
    await once(page, 'did-stop-loading');
    expect(asked).toEqual([`${fixture.origin}/away#there`]);
    expect(page.getURL()).toBe(`${fixture.origin}/#here`);
  });

  test('shares its zoom with the other pages of its site', async () => {
    const [page, other] = [new BrowserWindow().webContents, new BrowserWindow().webContents];
    await open(page, `${fixture.origin}/inner`);
    await open(other, `${fixture.origin}/away`);
    page.setZoomLevel(2);
    expect(other.getZoomLevel()).toBe(2);
    await open(other, 'about:blank');
    expect(other.getZoomLevel()).toBe(0);
    page.setZoomLevel(0);
  });

  test('says why a load failed', async () => {
    const { webContents: page } = new BrowserWindow();
    await expect(page.loadURL('nowhere')).rejects.toMatchObject({ code: 'ERR_INVALID_URL' });
    const seen = recordEvents(page, names);
    await expect(page.loadURL('http://127.0.0.1:9/')).rejects.toMatchObject({
      code: expect.stringMatching(/^ERR_(CONNECTION_REFUSED|UNSAFE_PORT)$/),
    });
    // The browser's own page about it loads like any other.
    await vi.waitFor(() =>
      expect(seen).toEqual([
        'did-start-loading',
        'did-start-navigation',
        'did-fail-load',
        'dom-ready',
        'did-finish-load',
        'did-stop-loading',
      ]),
    );
  });

  test.each<[string, () => Promise<Electron.WebContents> | Electron.WebContents]>([
    ['a window', () => new BrowserWindow().webContents],
    ['a window of a partition', () => openWindow({ partition: 'blank' })],
    ['a view', () => new WebContentsView().webContents],
    ['a window that a page opened', openPopup],
  ])('%s can show an empty page, and a full one after it', async (_name, make) => {
    const page = await make();
    await page.loadURL('about:blank');
    expect([page.getURL(), await page.executeJavaScript('location.href')]).toEqual([
      'about:blank',
      'about:blank',
    ]);
    await page.loadURL(`${fixture.origin}/inner`);
    expect(await page.executeJavaScript('document.body.innerText')).toBe('inner');
    page.close();
  });

  test('follows the title', async () => {
    const window = new BrowserWindow();
    await window.loadURL(`${fixture.origin}/away`);
    void window.webContents.executeJavaScript(`document.title = 'Signed in'`);
    const [, title] = (await once(window.webContents, 'page-title-updated')) as [unknown, string];
    expect([title, window.getTitle()]).toEqual(['Signed in', 'Signed in']);
  });

  test('reaches every frame of a page', async () => {
    const { webContents: page } = new BrowserWindow();
    await open(page, `${fixture.origin}/`);
    const texts = page.mainFrame.framesInSubtree.map((frame) =>
      frame.executeJavaScript('document.body.innerText.trim()'),
    );
    expect(await Promise.all(texts)).toEqual(['home away', 'inner']);
  });
});

describe('windows that a page opens', () => {
  test('are refused before they request anything', async () => {
    const { webContents: page } = new BrowserWindow();
    await open(page, `${fixture.origin}/`);
    const asked = new Promise((resolve) => {
      page.setWindowOpenHandler((details) => {
        resolve(details);
        return { action: 'deny' };
      });
    });
    fixture.requests.length = 0;
    void page.executeJavaScript(`window.open('/away', 'side', 'width=300') && 0`, true);
    expect(await asked).toMatchObject({
      url: `${fixture.origin}/away`,
      frameName: 'side',
      disposition: 'new-window',
    });
    await page.executeJavaScript('new Promise((resolve) => setTimeout(resolve, 50))');
    expect(BrowserWindow.getAllWindows()).toHaveLength(1);
    expect(fixture.requests).toEqual([]);
  });

  test('get the options of the app and no bridge unless it says so', async () => {
    const opener = await openLocal('');
    opener.webContents.setWindowOpenHandler(() => ({
      action: 'allow',
      overrideBrowserWindowOptions: { width: 333, webPreferences: { preload: undefined } },
    }));
    void opener.webContents.executeJavaScript(`window.open('${fixture.origin}/away') && 0`, true);
    const [window, details] = (await once(opener.webContents, 'did-create-window')) as [
      BrowserWindow,
      { url: string },
    ];
    expect(details.url).toBe(`${fixture.origin}/away`);
    expect(window.getSize()[0]).toBe(333);
    await once(window.webContents, 'did-finish-load');
    expect(await window.webContents.executeJavaScript('typeof desktop')).toBe('undefined');
  });
});

describe('embedded pages', () => {
  test('are visible while they can be seen, and take what is done over them', async () => {
    const window = await openLocal('');
    const view = new WebContentsView();
    const page = view.webContents;
    window.contentView.addChildView(view, 0);
    view.setBounds({ x: 100, y: 50, width: 200, height: 100 });
    await open(page, `${fixture.origin}/away`);
    const state = 'document.visibilityState';
    const becomes = (wanted: string): Promise<unknown> =>
      page.executeJavaScript(`new Promise((resolve) => {
        const look = () => ${state} === '${wanted}' && resolve(innerWidth);
        document.addEventListener('visibilitychange', look); look(); })`);
    expect(await becomes('visible')).toBe(200);

    await page.executeJavaScript(
      `onmousedown = (event) => { window.place = [event.clientX, event.clientY]; }; 0`,
    );
    const press = { x: 110, y: 70, button: 'left' } as const;
    await dispatchInput(window.id, { type: 'mouseDown', ...press });
    await dispatchInput(window.id, { type: 'mouseUp', ...press });
    expect(await page.executeJavaScript('place')).toEqual([10, 20]);
    expect([page.isFocused(), window.webContents.isFocused()]).toEqual([true, false]);

    view.setBounds({ x: -10_000, y: 50, width: 200, height: 100 });
    await becomes('hidden');
    // It paints again, and yet nobody sees it.
    page.setBackgroundThrottling(false);
    await page.executeJavaScript('new Promise(requestAnimationFrame)');
    expect(await page.executeJavaScript(state)).toBe('hidden');
    view.setBounds({ x: 100, y: 50, width: 200, height: 100 });
    await becomes('visible');
    page.setBackgroundThrottling(true);
    view.setBounds({ x: -10_000, y: 50, width: 200, height: 100 });
    await becomes('hidden');

    window.destroy();
    expect(page.isDestroyed()).toBe(false);
    page.close();
    expect(page.isDestroyed()).toBe(false);
    // In the next task, before it can tell anything that the browser still does for it.
    await new Promise(setImmediate);
    expect(page.isDestroyed()).toBe(true);
  });
});

test('a key reaches the app first, and the page only if the app lets it', async () => {
  const window = await openLocal('<input>');
  const { webContents: page } = window;
  const keys: string[] = [];
  page.on('before-input-event', (event, input) => {
    keys.push(input.key);
    if (input.key === 'b') event.preventDefault();
  });
  await page.executeJavaScript(`document.querySelector('input').focus()`);
  for (const key of ['a', 'b', 'c']) {
    await dispatchInput(window.id, { type: 'keyDown', key });
    await dispatchInput(window.id, { type: 'keyUp', key });
  }
  expect(keys).toEqual(['a', 'a', 'b', 'b', 'c', 'c']);
  expect(await page.executeJavaScript('document.querySelector("input").value')).toBe('ac');
});

test('dropped files show their paths to the bridge alone', async () => {
  const window = await openLocal(`<body style="height: 200px"><script>
    ondragover = (event) => event.preventDefault();
    ondrop = (event) => { event.preventDefault(); window.dropped = desktop.pathOf(event.dataTransfer.files[0]); };
    </script>`);
  const file = fixture.file('notes.txt', 'some notes');
  await dispatchInput(window.id, { type: 'dropFiles', x: 20, y: 20, paths: [file] });
  expect(await window.webContents.executeJavaScript('dropped')).toBe(file);
});

test('a right click tells what it hit', async () => {
  const window = await openLocal(
    '<a href="https://example.com/x" style="font-size: 60px">link</a>',
  );
  const asked = once(window.webContents, 'context-menu');
  await dispatchInput(window.id, { type: 'mouseDown', x: 40, y: 40, button: 'right' });
  const [, parameters] = (await asked) as [unknown, Electron.ContextMenuParams];
  expect(parameters).toMatchObject({ linkURL: 'https://example.com/x', isEditable: false });
});

test('finds text match by match', async () => {
  const { webContents: page } = await openLocal('<p>One two</p><p>two TWO</p>');
  const find = async (options: Electron.FindInPageOptions): Promise<number[]> => {
    page.findInPage('two', options);
    const [, result] = (await once(page, 'found-in-page')) as [unknown, Electron.FoundInPageResult];
    return [result.activeMatchOrdinal, result.matches];
  };
  expect(await find({ findNext: true })).toEqual([1, 3]);
  expect(await find({ findNext: false })).toEqual([2, 3]);
  expect(await find({ findNext: false, forward: false })).toEqual([1, 3]);
  expect(await find({ findNext: false, forward: false })).toEqual([3, 3]);
  expect(await find({ findNext: true, matchCase: true })).toEqual([1, 2]);
});

test('a style sheet of the app applies until it is taken back', async () => {
  const { webContents: page } = await openLocal('<p>text</p>');
  const color = `getComputedStyle(document.querySelector('p')).color`;
  const key = await page.insertCSS('p { color: rgb(1, 2, 3) !important }', { cssOrigin: 'user' });
  expect(await page.executeJavaScript(color)).toBe('rgb(1, 2, 3)');
  await page.removeInsertedCSS(key);
  expect(await page.executeJavaScript(color)).toBe('rgb(0, 0, 0)');
});

test('a crashed page says so and loads again', async () => {
  const { webContents: page } = await openLocal('<p>text</p>');
  page.forcefullyCrashRenderer();
  const [, details] = (await once(page, 'render-process-gone')) as [unknown, { reason: string }];
  expect([details.reason, page.isCrashed()]).toEqual(['crashed', true]);
  page.reload();
  await once(page, 'did-finish-load');
  expect(await page.executeJavaScript('document.body.innerText')).toBe('text');
});

// Only Linux tells a process's memory in a file.
test.runIf(existsSync('/proc'))("the app's processes are told with their memory", async () => {
  const page = (await openLocal('')).webContents;
  // An empty page takes some 130 MB.
  await page.executeJavaScript('window.kept = new Array(16e6).fill(1.5); 0');
  const largestPage = (): number => {
    const pages = app.getAppMetrics().filter(({ type }) => type === 'Tab');
    return Math.max(...pages.map(({ memory }) => memory.workingSetSize));
  };
  await expect.poll(largestPage).toBeGreaterThan(200_000);
});

test('a page that hangs can be freed', async () => {
  const window = await openLocal('<p>text</p>');
  const seen = recordEvents(window.webContents, ['unresponsive', 'responsive']);
  await runControl('hangPage', [window.webContents.id]);
  await runControl('recoverPage', [window.webContents.id]);
  expect(await window.webContents.executeJavaScript('document.body.innerText')).toBe('text');
  expect(seen).toEqual(['unresponsive', 'responsive']);
});

test('a closed window ends its page, which then refuses every call', async () => {
  const window = await openLocal(`<script>onpagehide = () => desktop.send('last words')</script>`);
  const { webContents: page } = window;
  const seen = recordEvents(window, ['close', 'closed']);
  const lastWords = once(ipcMain, 'last words');
  window.once('closed', () => expect(() => window.show()).toThrow('Object has been destroyed'));
  window.close();
  await once(window, 'closed');
  await lastWords;
  expect(seen).toEqual(['close', 'closed']);
  expect([window.isDestroyed(), page.isDestroyed()]).toEqual([true, true]);
  expect(() => window.show()).toThrow('Object has been destroyed');
  expect(() => page.send('news')).toThrow('Object has been destroyed');
  expect(webContents.getAllWebContents()).toEqual([]);
});

test('a press on a frameless window’s title bar stays with the window', async () => {
  const window = new BrowserWindow({ frame: false, width: 400, height: 300 });
  const bar = '-webkit-app-region: drag; height: 40px';
  const free = '-webkit-app-region: no-drag; width: 50px; height: 20px';
  await window.loadFile(
    fixture.file(
      'bar.html',
      `<!doctype html><body style="margin: 0"><header style="${bar}">Title <b>of it</b></header>
      <div style="position: fixed; inset: 0 auto auto 0; pointer-events: none; ${free}"></div>
      <script>window.heard = []; for (const name of ['mousedown', 'click'])
        addEventListener(name, (event) => heard.push(name + event.clientX))</script>`,
    ),
  );
  const click = async (x: number, y: number): Promise<void> => {
    for (const type of ['mouseDown', 'mouseUp'] as const)
      await dispatchInput(window.id, { type, x, y });
  };
  await click(100, 10);
  const busy = 'for (const end = Date.now() + 500; Date.now() < end; );';
  const rested = window.webContents.executeJavaScript(busy);
  await click(60, 15);
  await rested;
  // What lies over the bar and lets the pointer through frees it all the same.
  await click(10, 10);
  await click(100, 60);
  expect(await window.webContents.executeJavaScript('heard')).toEqual([
    'mousedown10',
    'click10',
    'mousedown100',
    'click100',
  ]);
});
