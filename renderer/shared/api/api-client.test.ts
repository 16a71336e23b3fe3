import type { AccountRecord } from '@common/accounts/records';
import type { ApiReply, ApiRequest } from '@common/requests/records';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { apiClient } from './api-client';
import { isMaybeSaved, maybeSavedMessage } from './api-error';

const json = (body: string, reply: Partial<ApiReply> = {}): ApiReply => ({
  status: 200,
  statusText: 'OK',
  headers: { 'content-type': 'application/json; charset=utf-8' },
  body,
  ...reply,
});

/** Answers every request with the reply and gives the requests that went out. */
function answering(reply: ApiReply = json('{}')): ApiRequest[] {
  const requests: ApiRequest[] = [];
  createTestBridge({
    apiRequest: async (request) => {
      requests.push(request);
      return reply;
    },
  });
  return requests;
}

function useAccount(currentAccount: AccountRecord | null): void {
  vi.stubGlobal('__API_ACCOUNT_STORE__', { currentAccount });
}

const failureOf = (call: Promise<unknown>): Promise<unknown> =>
  call.then(
    () => null,
    (e) => e,
  );

beforeEach(() => {
  const finch = accountRecord('finch');
  finch.account.access_token = 'old-token';
  useAccount(finch);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('where a request goes', () => {
  it.each([
    ['me.json', undefined, 'https://finch.lumivane.example/me.json'],
    ['/me.json', undefined, 'https://finch.lumivane.example/me.json'],
    [
      'a.json',
      { page: 2, all: true, none: null },
      'https://finch.lumivane.example/a.json?page=2&all=true',
    ],
    ['a.json?page=2', { q: 'a b' }, 'https://finch.lumivane.example/a.json?page=2&q=a+b'],
    ['a.json', { back: 'http://x' }, 'https://finch.lumivane.example/a.json?back=http%3A%2F%2Fx'],
    [
      'links.json?of=https://x',
      undefined,
      'https://finch.lumivane.example/links.json?of=https://x',
    ],
  ])('joins %s with %o', async (path, data, url) => {
    const requests = answering();
    await apiClient.get(path, data);
    expect(requests).toMatchObject([
      { url, method: 'GET', accountUuid: 'finch', bearer: 'old-token', body: { kind: 'none' } },
    ]);
  });

  it.each([
    ['https://elsewhere.example/a.json', 'finch'],
    ['https://auth.lumivane.example/launchpad/v1/token.json', null],
    ['https://finch.lumivane.example/launchpad/v1/login.json?appAuth=true', null],
  ])('sends no token to %s', async (url, accountUuid) => {
    const requests = answering();
    await apiClient.get(url);
    expect(requests).toMatchObject([{ url, accountUuid, bearer: null }]);
  });

  it('sends a path as it is without an account', async () => {
    useAccount(null);
    const requests = answering();
    await apiClient.get('/a.json');
    expect(requests).toMatchObject([{ url: '/a.json', accountUuid: null }]);
  });

  it('keeps a pinned client on its account', async () => {
    const requests = answering();
    const pinned = apiClient.forAccount(accountRecord('kestrel'));
    await pinned.post('tasks.json', { name: 'New' });
    expect(requests).toMatchObject([
      { url: 'https://kestrel.lumivane.example/tasks.json', accountUuid: 'kestrel' },
    ]);
    expect(await failureOf(pinned.get('https://finch.lumivane.example/a.json'))).toMatchObject({
      message: 'Refusing to send a request for account kestrel to another host',
      notSent: true,
    });
    expect(requests).toHaveLength(1);
  });

  it('pins only to an account that has an address', () => {
    const nowhere = accountRecord('finch');
    nowhere.account.installation.apiEndPoint = '';
    expect(() => apiClient.forAccount(nowhere)).toThrow('without a uuid and an API endpoint');
    nowhere.account.installation.apiEndPoint = 'finch';
    expect(() => apiClient.forAccount(nowhere)).toThrow('whose API endpoint is not a URL');
  });
});

describe('what a request carries', () => {
  it('writes JSON under its own content type', async () => {
    const requests = answering();
    await apiClient.put(
      'a.json',
      { a: 1 },
      { headers: { 'content-type': 'text/plain', 'X-Own': 1 } },
    );
    expect(requests[0]?.body).toEqual({ kind: 'json', text: '{"a":1}' });
    expect(requests[0]?.headers).toEqual({
      'X-Set-WWW-Authenticate': 'false',
      'X-Own': 1,
      'Content-Type': 'application/json',
      'LV-Timer': 'true',
    });
  });

  it('takes a form apart, in its order', async () => {
    const requests = answering();
    const form = new FormData();
    form.append('comment', 'New logo');
    form.append('file', new File(['abc'], 'logo.svg', { type: 'image/svg+xml' }));
    await apiClient.post('upload.json', form);
    expect(requests[0]?.headers).not.toHaveProperty('Content-Type');
    expect(requests[0]?.body).toEqual({
      kind: 'form',
      fields: [{ name: 'comment', value: 'New logo' }],
      files: [
        {
          name: 'file',
          filename: 'logo.svg',
          type: 'image/svg+xml',
          data: new Uint8Array([97, 98, 99]),
        },
      ],
    });
  });
});

it.each([
  [
    'post',
    json('{"a":1}', { status: 201, headers: { id: '123', 'content-type': 'application/json' } }),
    { a: 1 },
    123,
  ],
  [
    'put',
    json('{"a":1}', { headers: { id: '123', 'content-type': 'application/json' } }),
    { a: 1 },
    0,
  ],
  ['post', json('', { headers: { 'content-type': 'text/html' } }), null, 0],
  ['get', json('{"a":'), null, 0],
  ['get', json('<p>', { headers: { 'content-type': 'text/html' } }), null, 0],
] as const)('reads the answer to a %s', async (method, reply, response, id) => {
  answering(reply);
  const result = await apiClient[method]('a.json');
  expect(result).toMatchObject({ response, id, text: reply.body, xhr: { ok: true } });
  expect(result.xhr.getResponseHeader('Content-Type')).toBe(reply.headers['content-type']);
  expect(result.xhr.headers.has('X-None')).toBe(false);
});

describe('what a failure says', () => {
  const noAnswer = { status: 0, statusText: '', headers: {}, body: '' };

  it.each<[ApiReply, object]>([
    [
      { ...noAnswer, error: 'timed out after 30 s', timedOut: true, maybeSaved: true },
      { message: 'timed out after 30 s', timedOut: true, maybeSaved: true },
    ],
    [
      { ...noAnswer, error: 'offline', notSent: true },
      { message: 'offline', notSent: true },
    ],
    [{ ...noAnswer, error: 'offline' }, { message: 'offline' }],
    [
      json('<html>Blocked', { headers: { 'content-type': 'text/html; charset=utf-8' } }),
      { message: 'A web page came in place of the answer', maybeSaved: true },
    ],
  ])('passes on what is known of %o', async (reply, details) => {
    answering(reply);
    const error = await failureOf(apiClient.post('a.json', {}));
    expect({ ...(error as Error), message: (error as Error).message }).toEqual(details);
    expect(isMaybeSaved(error)).toBe('maybeSaved' in details);
  });

  it('cuts the body of a refusal and logs it without the query', async () => {
    const logged = vi.fn(async () => {});
    vi.stubGlobal('__API_LOGGER__', { debug: async () => {}, error: logged });
    answering(json('x'.repeat(5000), { status: 404, statusText: 'Not Found' }));
    const error = await failureOf(apiClient.get('a.json', { code: 'secret' }));
    expect(error).toMatchObject({
      message: 'HTTP 404: Not Found',
      status: 404,
      body: 'x'.repeat(2000),
    });
    const url = 'https://finch.lumivane.example/a.json';
    expect(logged.mock.calls).toEqual([
      ['API', `GET ${url} failed`, { status: 404, statusText: 'Not Found' }],
      [
        'API',
        'GET request error: HTTP 404: Not Found',
        { url, error: 'Error: HTTP 404: Not Found' },
      ],
    ]);
  });

  it('says that a page without the bridge cannot send', async () => {
    vi.stubGlobal('desktop', undefined);
    const error = await failureOf(apiClient.get('a.json', null, null, false));
    expect(error).toMatchObject({ message: expect.stringContaining('API transport unavailable') });
    expect(console.error).not.toHaveBeenCalled();
  });

  it('words a write without an answer by its subject', () => {
    expect(maybeSavedMessage('Your time')).toBe(
      "Lumivane didn't answer. Your time may have been saved — check before trying again.",
    );
  });
});
