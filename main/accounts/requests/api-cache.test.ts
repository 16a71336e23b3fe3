import type { ApiReply, ApiRequest } from '@common/requests/records';
import { expect, it, vi } from 'vitest';
import { createApiCache } from './api-cache';
import { ruleFor } from './cache-rules';

const SITE = 'https://acme.example';
const PROJECTS = `${SITE}/projects/api/v3/projects.json`;

function reply(body = '[]', status = 200): ApiReply {
  return { status, statusText: '', headers: {}, body };
}

function request(more: Partial<ApiRequest> = {}): ApiRequest {
  return { accountUuid: 'a', url: PROJECTS, ...more };
}

it.each<[Partial<ApiRequest>, string]>([
  [{ url: `${PROJECTS}?page=2` }, 'projects'],
  [{ url: `${SITE}/projects/12/tasklists.json` }, 'tasklists'],
  [{ url: `${SITE}/tasklists/12/tasks.json` }, 'tasklist-tasks'],
  [{ url: `${SITE}/me/projects/api/v3/projects.json` }, 'no rule'],
  [{ url: `${SITE}/projects/api/v3/time.json` }, 'no rule'],
  [{ accountUuid: null }, 'no rule'],
  [{ bearer: 'token' }, 'no rule'],
  [{ method: 'POST' }, 'no rule'],
  [{ url: 'nowhere' }, 'no rule'],
])('caches %o by: %s', (more, name) =>
  expect(ruleFor(request(more))?.name ?? 'no rule').toBe(name),
);

it('gives each caller an answer of its own until the lifetime is over', async () => {
  let time = 0;
  const cache = createApiCache({ now: () => time });
  const send = vi.fn(() => Promise.resolve(reply()));
  (await cache.fetch(request(), send)).headers.changed = 'yes';
  time = 119_999;
  expect(await cache.fetch(request(), send)).toEqual(reply());
  expect(send).toHaveBeenCalledTimes(1);
  await cache.fetch(request({ headers: { Accept: 'x' } }), send);
  time = 120_000;
  await cache.fetch(request(), send);
  expect(send).toHaveBeenCalledTimes(3);
});

it('keeps the newest answer when an older read ends later', async () => {
  const cache = createApiCache();
  let endOld: (answer: ApiReply) => void = () => {};
  const old = cache.fetch(request(), () => new Promise((resolve) => (endOld = resolve)));
  await cache.fetch(request({ cache: 'reload' }), () => Promise.resolve(reply('new')));
  endOld(reply('old'));
  expect((await old).body).toBe('old');
  expect((await cache.fetch(request(), () => Promise.reject(new Error()))).body).toBe('new');
});

it('holds the most recently used answers, within its limits', async () => {
  const cache = createApiCache({ maxEntries: 2, maxBytes: 10 });
  const read = (page: number, answer = reply('1234')) =>
    cache.fetch(request({ url: `${PROJECTS}?page=${page}` }), () => Promise.resolve(answer));
  await read(1);
  await read(2);
  await read(1);
  await read(3);
  expect((await read(1, reply('anew'))).body).toBe('1234');
  expect((await read(2, reply('anew'))).body).toBe('anew');
  await read(4, reply('12345678'));
  expect([cache.size, cache.bytes]).toEqual([1, 8]);
  await read(5, reply('no', 500));
  expect(cache.size).toBe(1);
});
