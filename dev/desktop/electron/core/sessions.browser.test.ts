import { BrowserWindow, net, session } from 'electron';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import { runControl } from '../../controls';
import { startBrowser } from './browser-fixture';
import type { BrowserFixture } from './browser-fixture';

let fixture: BrowserFixture;

beforeAll(async () => {
  // As in many containers.
  for (const name of ['LC_ALL', 'LC_CTYPE', 'LANG']) vi.stubEnv(name, undefined);
  fixture = await startBrowser({
    '/aged': (_request, response) => {
      const tenDaysAgo = new Date(Date.now() - 10 * 86_400_000).toUTCString();
      response.writeHead(200, { 'last-modified': tenDaysAgo, 'content-length': 4 }).end('aged');
    },
    '/': 'home',
    '/sign-in': (_request, response) => {
      const cookie = 'login=yes; Path=/; Max-Age=600; HttpOnly';
      response.writeHead(200, { 'content-type': 'text/html', 'set-cookie': cookie }).end('in');
    },
    '/data': (request, response) => {
      response.writeHead(200, { 'x-frame-options': 'DENY' }).end(request.headers.cookie ?? 'none');
    },
    '/strict': (_request, response) => {
      const policy = "default-src 'none'";
      response
        .writeHead(200, { 'content-type': 'text/html', 'content-security-policy': policy })
        .end('<title>Strict</title><script>document.title = "Free"</script>');
    },
    '/old': (_request, response) => void response.writeHead(302, { location: '/data' }).end(),
    '/cut': (_request, response) => {
      response.writeHead(200, { 'content-length': 100 }).write('part');
      setTimeout(() => response.destroy(), 50);
    },
    '/silent': (request) => request.socket.destroy(),
    '/upload': (request, response) => {
      let size = 0;
      request.on('data', (chunk: Buffer) => (size += chunk.length));
      request.on('end', () => response.end(String(size)));
    },
    '/file': (_request, response) => {
      response
        .writeHead(200, { 'content-disposition': "attachment; filename*=UTF-8''a%20%C3%BC.txt" })
        .end('the file');
    },
  });
});

afterEach(() => {
  for (const window of BrowserWindow.getAllWindows()) window.destroy();
});

afterAll(() => fixture.end());

async function openIn(partition: string, address: string): Promise<Electron.WebContents> {
  const { webContents } = new BrowserWindow({ webPreferences: { partition } });
  await webContents.loadURL(fixture.origin + address);
  return webContents;
}

describe('cookies', () => {
  test('belong to one partition, for its pages and its requests', async () => {
    const page = await openIn('one', '/sign-in');
    expect(await page.executeJavaScript(`fetch('/data').then((answer) => answer.text())`)).toBe(
      'login=yes',
    );
    const read = async (partition: string): Promise<string> => {
      const answer = await session.fromPartition(partition).fetch(`${fixture.origin}/data`);
      return answer.text();
    };
    expect([await read('one'), await read('two')]).toEqual(['login=yes', 'none']);
  });

  test('tell each change, whoever made it', async () => {
    const { cookies } = session.fromPartition('changes');
    const changes: unknown[] = [];
    cookies.on('changed', (_event, cookie, _cause, removed) => {
      changes.push([cookie.name, cookie.value, removed]);
    });
    const address = { url: fixture.origin, name: 'a' };
    await cookies.set({ ...address, value: '1' });
    await cookies.set({ ...address, value: '2' });
    await cookies.remove(fixture.origin, 'a');
    const page = await openIn('changes', '/');
    const told = once(cookies, 'changed');
    await page.executeJavaScript(`document.cookie = 'script=3'`);
    await told;
    expect(changes).toEqual([
      ['a', '1', false],
      ['a', '1', true],
      ['a', '2', false],
      ['a', '2', true],
      ['script', '3', false],
    ]);
  });
});

test('the default session and lasting partitions keep cookies and local storage, others nothing', async () => {
  const read = `[document.cookie, localStorage.getItem('note')].join()`;
  for (const partition of ['', 'persist:account', 'passing']) {
    const page = await openIn(partition, '/');
    await page.executeJavaScript(
      `document.cookie = 'kept=1; max-age=600'; document.cookie = 'run=1'; localStorage.note = 'hello'; 0`,
    );
  }
  await session.fromPartition('persist:account').cookies.flushStore();
  // The browser tells of stored items a moment later.
  const stored = path.join(fixture.folder, 'user data/Partitions/account/local-storage.json');
  await expect.poll(() => existsSync(stored) && readFileSync(stored, 'utf8')).toContain('hello');
  await fixture.restartBrowser();
  for (const partition of ['', 'persist:account'])
    expect(await (await openIn(partition, '/')).executeJavaScript(read)).toBe('kept=1,hello');
  expect(await (await openIn('passing', '/')).executeJavaScript(read)).toBe(',');

  await session.fromPartition('persist:account').clearStorageData();
  expect(await (await openIn('persist:account', '/')).executeJavaScript(read)).toBe(',');
});

describe('request hooks', () => {
  test('redirect, change headers and see the end; the last listener is the only one', async () => {
    const { webRequest } = session.fromPartition('hooks');
    const completed: unknown[] = [];
    webRequest.onBeforeRequest({ urls: ['*://*/*'] }, () => {
      throw new Error('This listener was replaced');
    });
    webRequest.onBeforeRequest(
      { urls: ['*://*/start*'], types: ['mainFrame'] },
      (details, answer) => answer({ redirectURL: details.url.replace('start', 'data?seen=1') }),
    );
    webRequest.onHeadersReceived((details, answer) => {
      const { 'x-frame-options': _refused, ...responseHeaders } = details.responseHeaders ?? {};
      answer({ responseHeaders: { ...responseHeaders, 'x-changed': ['yes'] } });
    });
    webRequest.onCompleted({ urls: ['*://*/data*'] }, (details) => {
      completed.push([details.statusCode, details.webContentsId]);
    });
    const page = await openIn('hooks', '/start');
    expect(page.getURL()).toBe(`${fixture.origin}/data?seen=1`);
    const headers = await page.executeJavaScript(`fetch('/data').then((answer) =>
      [answer.headers.get('x-frame-options'), answer.headers.get('x-changed')])`);
    expect(headers).toEqual([null, 'yes']);
    await expect
      .poll(() => completed)
      .toEqual([
        [200, page.id],
        [200, page.id],
      ]);
  });
});

test('a request tells which origin asked for it, and none when the app did', async () => {
  const asked: unknown[] = [];
  session
    .fromPartition('asking')
    .webRequest.onSendHeaders({ urls: ['*://*/?*'] }, ({ url, initiatorOrigin }) => {
      asked.push([new URL(url).search, initiatorOrigin]);
    });
  const page = await openIn('asking', '/?app');
  const other = fixture.origin.replace('127.0.0.1', 'localhost');
  await page.executeJavaScript(`for (const fields of [
      { src: '${other}/?frame' },
      { sandbox: 'allow-scripts',
        srcdoc: '<script>fetch("${fixture.origin}/?sandbox", { mode: "no-cors" })</script>' },
    ]) document.body.append(Object.assign(document.createElement('iframe'), fields)); 0`);
  await expect.poll(() => asked.length).toBe(3);
  const stranger = await vi.waitUntil(
    () => page.mainFrame.framesInSubtree.find((frame) => frame.origin === other),
    { timeout: 10_000 },
  );
  await stranger.executeJavaScript(`fetch('${fixture.origin}/?inside', { mode: 'no-cors' })`);
  await page.executeJavaScript(`location.href = '/?link'; 0`);
  await expect
    .poll(() => new Map(asked as [string, unknown][]))
    .toEqual(
      new Map<string, unknown>([
        ['?app', undefined],
        ['?frame', fixture.origin],
        ['?sandbox', 'null'],
        ['?inside', other],
        ['?link', fixture.origin],
      ]),
    );
});

test('a policy that a hook takes away does not hold for the page', async () => {
  expect((await openIn('strict', '/strict')).getTitle()).toBe('Strict');
  session.fromPartition('free').webRequest.onHeadersReceived((details, answer) => {
    const { 'content-security-policy': _policy, ...responseHeaders } =
      details.responseHeaders ?? {};
    answer({ responseHeaders });
  });
  expect((await openIn('free', '/strict')).getTitle()).toBe('Free');
});

describe('net.request', () => {
  const send = (address: string, options: object = {}, body = ''): Promise<unknown[]> =>
    new Promise((resolve) => {
      const request = net.request({ url: fixture.origin + address, ...options });
      const seen: unknown[] = [];
      request.on('redirect', () => seen.push('redirect'));
      request.on('error', (error) => seen.push(error.message));
      request.on('response', (response) => {
        let text = '';
        response.on('data', (chunk) => (text += String(chunk)));
        response.on('end', () => seen.push(response.statusCode, text));
        response.on('error', () => seen.push('cut'));
      });
      request.on('close', () => resolve(seen));
      request.end(body);
    });

  test.each([
    ['follows a redirect', '/old', {}, ['redirect', 200, 'none']],
    [
      'refuses a redirect',
      '/old',
      { redirect: 'error' },
      ["Attempted to redirect, but redirect policy was 'error'"],
    ],
    [
      'leaves a redirect alone',
      '/old',
      { redirect: 'manual' },
      ['redirect', 'Redirect was cancelled'],
    ],
    ['names an empty answer', '/silent', {}, ['net::ERR_EMPTY_RESPONSE']],
    ['names a body cut short', '/cut', {}, ['net::ERR_CONTENT_LENGTH_MISMATCH', 'cut']],
  ])('%s', async (_name, address, options, wanted) => {
    expect(await send(address, options)).toEqual(wanted);
  });

  test.each([
    ['a b', 'c'],
    ['', 'c'],
    ['a', 'b\r\nCookie: c'],
  ])('refuses the header %j: %j', (name, value) => {
    const headers = { [name]: value };
    expect(() => net.request({ url: fixture.origin, headers })).toThrow(/^Invalid/);
    expect(() => net.request(fixture.origin).setHeader(name, value)).toThrow(/^Invalid/);
  });

  test('is shown to the hooks of its session', async () => {
    const own = session.fromPartition('hooked requests');
    const url = `${fixture.origin}/*`;
    own.webRequest.onBeforeSendHeaders({ urls: [url] }, ({ requestHeaders }, answer) =>
      answer({ requestHeaders: { ...requestHeaders, Cookie: 'from=hook' } }),
    );
    const done = new Promise((resolve) => {
      own.webRequest.onCompleted({ urls: [url] }, resolve);
    });
    expect(await (await own.fetch(`${fixture.origin}/data`)).text()).toBe('from=hook');
    expect(await done).toMatchObject({
      statusCode: 200,
      url: `${fixture.origin}/data`,
      resourceType: 'other',
    });
    own.webRequest.onBeforeRequest({ urls: [url] }, (_details, answer) => answer({ cancel: true }));
    await expect(own.fetch(fixture.origin)).rejects.toThrow('net::ERR_BLOCKED_BY_CLIENT');
  });

  test('takes again what it received, unless the app wants none of that', async () => {
    const sent = async (options: object): Promise<number> => {
      fixture.requests.length = 0;
      expect(await send('/aged', options)).toEqual([200, 'aged']);
      return fixture.requests.length;
    };
    expect(await sent({ cache: 'no-store' })).toBe(1);
    expect([await sent({}), await sent({}), await sent({ cache: 'no-store' })]).toEqual([1, 0, 1]);
    await session.defaultSession.clearCache();
    expect(await sent({})).toBe(1);
  });

  test('sends a large body whole', async () => {
    const body = 'x'.repeat(300_000);
    expect(await send('/upload', { method: 'PUT' }, body)).toEqual([200, '300000']);
  });

  test('names a host that refuses', async () => {
    await expect(net.fetch('http://127.0.0.1:9/')).rejects.toThrow('net::ERR_CONNECTION_REFUSED');
  });
});

test('without a network neither pages nor requests get out', async () => {
  const page = await openIn('offline', '/');
  const isOnline = (): Promise<boolean> => page.executeJavaScript('navigator.onLine');
  await runControl('setOffline', [true]);
  expect([await isOnline(), net.isOnline()]).toEqual([false, false]);
  await expect(net.fetch(fixture.origin)).rejects.toThrow('net::ERR_INTERNET_DISCONNECTED');
  await expect(page.loadURL(fixture.origin)).rejects.toMatchObject({
    code: 'ERR_INTERNET_DISCONNECTED',
  });
  await runControl('setOffline', [false]);
  expect([await isOnline(), net.isOnline()]).toEqual([true, true]);
});

test('a download goes where the app says, and the load that became one fails', async () => {
  const downloads = session.fromPartition('downloads');
  const savePath = path.join(fixture.folder, 'saved.txt');
  const done = new Promise((resolve) => {
    downloads.once('will-download', (_event, item) => {
      item.setSavePath(savePath);
      item.once('done', (_done, state) => resolve([item.getFilename(), state]));
    });
  });
  await expect(openIn('downloads', '/file')).rejects.toMatchObject({ code: 'ERR_FAILED' });
  expect(await done).toEqual(['a ü.txt', 'completed']);
  expect(readFileSync(savePath, 'utf8')).toBe('the file');
});
