import { session } from 'electron';
import { beforeEach, expect, it, vi } from 'vitest';
import { addRequestHook } from './request-hooks';

/** How the development desktop puts a request to a session's hooks. */
interface AskedHooks {
  ask(event: string, details: object): Promise<{ responseHeaders?: object; redirectURL?: string }>;
}

let run = 0;
let hooked: Electron.Session;

beforeEach(() => {
  hooked = session.fromPartition(`hooks-${run++}`);
});

function ask(event: string, url: string, more: object = {}) {
  const details = { url, resourceType: 'mainFrame', ...more };
  return (hooked.webRequest as unknown as AskedHooks).ask(event, details);
}

it('lets several follow one event, each with its own filter, one after the other', async () => {
  addRequestHook(hooked, 'onHeadersReceived', {
    filter: { urls: ['https://*.site.example/*'], types: ['mainFrame'] },
    run: ({ responseHeaders }) => ({ responseHeaders: { ...responseHeaders, first: ['1'] } }),
  });
  const remove = addRequestHook(hooked, 'onHeadersReceived', {
    filter: { urls: ['<all_urls>'] },
    run: ({ responseHeaders }) => ({ responseHeaders: { ...responseHeaders, second: ['2'] } }),
  });
  const headersOf = async (url: string, more?: object): Promise<string> => {
    const answer = await ask('onHeadersReceived', url, { responseHeaders: {}, ...more });
    return Object.keys(answer.responseHeaders ?? {}).join();
  };
  expect(await headersOf('https://a.site.example/x')).toBe('first,second');
  expect(await headersOf('https://site.example/x', { resourceType: 'image' })).toBe('second');
  expect(await headersOf('https://other.example/x')).toBe('second');
  remove();
  expect(await headersOf('https://a.site.example/x')).toBe('first');
});

it('lets a request go on when a hook fails, and shows a redirected one to no later hook', async () => {
  const later = vi.fn();
  const filter = { urls: ['*://*/*old*'] };
  addRequestHook(hooked, 'onBeforeRequest', {
    filter,
    run() {
      throw new Error('broken');
    },
  });
  addRequestHook(hooked, 'onBeforeRequest', {
    filter,
    run: ({ url }) => (url.endsWith('!') ? {} : { redirectURL: `${url}!` }),
  });
  addRequestHook(hooked, 'onBeforeRequest', { filter, run: later });
  const redirected = await ask('onBeforeRequest', 'https://site.example/a/old?x');
  expect(redirected.redirectURL).toBe('https://site.example/a/old?x!');
  expect(later).not.toHaveBeenCalled();
  expect(await ask('onBeforeRequest', 'https://site.example/a/old!')).toEqual({});
  expect(later).toHaveBeenCalledOnce();
});
