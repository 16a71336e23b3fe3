import { expect, it } from 'vitest';
import { loadErrorOf, type LoadError } from './load-error';

const failure = (message: string, status?: number) => Object.assign(new Error(message), { status });

it.each<[unknown, LoadError['kind'], string]>([
  [failure('net::ERR_CONNECTION_TIMED_OUT'), 'offline', "You're offline"],
  [failure('net::err_network_changed'), 'offline', "You're offline"],
  ['Failed to fetch', 'offline', "You're offline"],
  [failure('timed out after 30s'), 'timeout', "Lumivane didn't respond in time, so tasks couldn't"],
  [failure('Gateway timed out on the network', 504), 'server', "Couldn't load tasks."],
  [failure('HTTP 403: Forbidden', 403), 'server', "You don't have access to load tasks."],
  [failure('HTTP 500: Internal Server Error', 500), 'server', "Couldn't load tasks."],
  [undefined, 'server', "Couldn't load tasks."],
])('words %o', (error, kind, beginning) => {
  const described = loadErrorOf(error, 'tasks', true);
  expect(described).toEqual({ kind, message: expect.stringContaining(beginning) });
});

it('blames the connection for everything while there is none', () => {
  expect(loadErrorOf(failure('HTTP 401: Unauthorized', 401), 'tasks', false).kind).toBe('offline');
});
