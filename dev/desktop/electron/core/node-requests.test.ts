import { once } from 'node:events';
import https from 'node:https';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { setOffline } from './connection';
import './node-requests';

beforeAll(() => setOffline(true));
afterAll(() => setOffline(false));

it.each([undefined, false] as const)('fails offline where the request hears it', async (agent) => {
  const request = https.get('https://127.0.0.1:9/', { agent });
  const [error] = (await once(request, 'error')) as [Error];
  expect(error.message).toContain('ENOTFOUND');
});
