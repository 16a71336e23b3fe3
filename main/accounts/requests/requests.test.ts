import type { ApiReply, ApiRequest } from '@common/requests/records';
import { setOffline } from '@dev/desktop/electron/core/connection';
import type { Fault } from '@dev/site/faults/rules';
import { ACME, BETA } from '@dev/site/testing';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { noteReplacedAccountId } from '@main/shared/account-ids';
import { ACCOUNT, connectToSite, type ConnectedSite } from '../testing';
import { apiCache } from './api-cache';
import { answerApiRequest } from './api-proxy';
import { performRequest } from './perform-request';

const PROJECTS = `https://${ACME}/projects/api/v3/projects.json`;
const TIMERS = `https://${ACME}/projects/api/v3/me/timers.json`;

let site: ConnectedSite;

beforeAll(async () => {
  site = await connectToSite();
});
beforeEach(async () => {
  await site.control.reset();
  await site.signIn();
  apiCache.clearAll();
});
afterAll(() => site.stop());
afterEach(async () => {
  await setOffline(false);
  site.trust(true);
});

const startTimer: ApiRequest = {
  accountUuid: ACCOUNT,
  url: TIMERS,
  method: 'POST',
  body: { kind: 'json', text: '{"timer":{"projectId":1001}}' },
};

function outcomeOf({ status, timedOut, maybeSaved, notSent }: ApiReply) {
  return { status, timedOut, maybeSaved, notSent };
}

describe('a write without an answer', () => {
  it.each<[string, Fault, number]>([
    ['is held for ever', { stored: true, instead: 'hold' }, 1],
    ['is saved, then the connection ends', { stored: true, instead: 'close' }, 1],
    ['ends before it is saved', { instead: 'close' }, 0],
    ['is saved and its answer cut short', { stored: true, cutBodyAt: 5 }, 1],
  ])('may be saved when it %s', async (name, fault, saved) => {
    await site.control.fault({ path: '*/timers.json', method: 'POST', fault });
    const before = (await site.control.records(ACME, 'timers')).length;
    const reply = await performRequest({ ...startTimer, timeoutMs: 1_000 });
    const timedOut = name === 'is held for ever' ? true : undefined;
    expect(outcomeOf(reply)).toEqual({ status: 0, timedOut, maybeSaved: true, notSent: false });
    expect((await site.control.records(ACME, 'timers')).length).toBe(before + saved);
  });

  it.each([
    ['the certificate is not trusted', () => site.trust(false)],
    ['the computer was offline', () => setOffline(true)],
  ])('was not sent when %s', async (_name, breakRoad) => {
    await breakRoad();
    const reply = await performRequest(startTimer);
    expect(outcomeOf(reply)).toEqual({ status: 0, maybeSaved: false, notSent: true });
    expect(await site.control.requests({ path: '*/timers.json' })).toEqual([]);
  });

  it('may be saved when the service led it on to a place that is not trusted', async () => {
    const Location = `https://127.0.0.1:${site.site.port}/`;
    const answer = { status: 302, headers: { Location } };
    await site.control.fault({ path: '*/timers.json', fault: { stored: true, answer } });
    const reply = await performRequest(startTimer);
    expect(reply.error).toBe('net::ERR_CERT_AUTHORITY_INVALID');
    expect(outcomeOf(reply)).toEqual({ status: 0, maybeSaved: true, notSent: false });
  });

  it('says nothing of the kind for a read', async () => {
    await site.control.fault({ path: '*/projects.json', fault: { instead: 'close' } });
    const reply = await performRequest({ accountUuid: ACCOUNT, url: PROJECTS });
    expect(outcomeOf(reply)).toEqual({ status: 0 });
    expect(reply.error).toBe('net::ERR_EMPTY_RESPONSE');
  });
});

describe('repeated reads', () => {
  const read = (request: Partial<ApiRequest> = {}): Promise<ApiReply> =>
    answerApiRequest({ accountUuid: ACCOUNT, url: PROJECTS, ...request });
  const sent = async (): Promise<number> =>
    (await site.control.requests({ path: '*/projects.json' })).length;

  it('are one request until the account writes there or its session changes', async () => {
    const [first, second] = await Promise.all([read(), read()]);
    expect([first.status, second.body]).toEqual([200, first.body]);
    await read();
    expect(await sent()).toBe(1);

    await answerApiRequest({ ...startTimer, url: `https://${BETA}/nowhere.json` });
    await read();
    expect(await sent()).toBe(1);

    await answerApiRequest(startTimer);
    await read();
    expect(await sent()).toBe(2);

    await site.signIn();
    await read();
    expect(await sent()).toBe(3);
  });

  it('are not answered with what was read before a write', async () => {
    const held = await site.control.fault({
      path: '*/projects.json',
      times: 1,
      fault: { instead: 'hold' },
    });
    const early = read();
    await site.control.waitForRequests({ path: '*/projects.json' });
    await answerApiRequest(startTimer);
    await held.release();
    expect((await early).status).toBe(200);
    await read();
    expect(await sent()).toBe(2);
  });
});

it('goes in the account’s session also for a window that has a former id of it', async () => {
  const request = { accountUuid: 'before', url: `https://${ACME}/me.json` };
  expect((await answerApiRequest(request)).status).toBe(401);
  noteReplacedAccountId('before', ACCOUNT);
  expect((await answerApiRequest(request)).status).toBe(200);
});

it.each([
  ['<html>Not found', 503],
  ['{"errors":[]}', 404],
])('takes %s for the status %i where it comes as 404', async (body, status) => {
  await site.control.fault({ path: '*/timers/7.json', fault: { answer: { status: 404, body } } });
  const url = TIMERS.replace('.json', '/7.json');
  expect((await performRequest({ accountUuid: ACCOUNT, url })).status).toBe(status);
});

it('shows a page no cookie that the service sets', async () => {
  const headers = { 'Set-Cookie': 'lv-auth=fresh; Secure; HttpOnly', 'X-Records': '3' };
  await site.control.fault({ path: '/any.json', fault: { headers } });
  const reply = await performRequest({ accountUuid: ACCOUNT, url: `https://${ACME}/any.json` });
  expect(reply.headers).toMatchObject({ 'x-records': '3' });
  expect(JSON.stringify(reply)).not.toContain('fresh');
});
