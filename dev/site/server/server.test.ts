import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { connect } from 'node:tls';
import { describe, expect, it } from 'vitest';
import type { FaultRule } from '../faults/rules';
import { MAIN_EMAIL } from '../seed/people';
import { siteScene } from '../test-scene';
import { ACME, BETA } from '../testing';

const scene = siteScene();

describe('sessions', () => {
  it('count on their own site only, whatever stands beside them', async () => {
    const { session } = await scene.test.control.signIn(BETA, MAIN_EMAIL);
    const cookie = `lv-auth=${session.token}`;
    const statusAt = async (host: string, header: string): Promise<number> =>
      (await scene.test.visitor(host, { Cookie: header }).get('/me.json')).status;
    expect(await statusAt(BETA, cookie)).toBe(200);
    expect(await statusAt(ACME, cookie)).toBe(401);
    expect(await statusAt('www.lumivane.example', cookie)).toBe(404);
    // A domain-wide cookie of the same name comes first.
    expect(await statusAt(BETA, `other=1; lv-auth=stale; ${cookie}`)).toBe(200);
    await scene.test.control.endSessions(MAIN_EMAIL);
    expect(await statusAt(BETA, cookie)).toBe(401);
    expect((await scene.nora.get('/account.json')).status).toBe(401);
  });

  it('are made from a code once, and for tokens on every first read', async () => {
    const { world } = scene.test;
    const [person] = world.peopleWithEmail(MAIN_EMAIL);
    if (!person) throw new Error('Nobody there');
    const { code } = world.signIns.issueCode('tokenauth', person);
    expect(world.signIns.redeemCode('authorization', code)).toBeUndefined();
    expect(world.signIns.redeemCode('tokenauth', code)).toMatchObject({ personId: person.id });
    expect(world.signIns.redeemCode('tokenauth', code)).toBeUndefined();

    const token = world.signIns.issueCode('access-token', person).code;
    const bearer = scene.test.visitor(ACME, { Authorization: `Bearer ${token}` });
    const answer = await bearer.get('/me.json');
    const cookie = answer.headers['set-cookie']?.[0] ?? '';
    expect(cookie).toMatch(/^lv-auth=\w+; Path=\/; Expires=.+; Secure; HttpOnly$/);
    const next = scene.test.visitor(ACME, { Cookie: cookie.split(';')[0] ?? '' });
    expect((await next.get('/account.json')).status).toBe(200);
  });
});

it('keeps what was asked, in order, with the account behind it', async () => {
  await scene.nora.get('/projects/api/v3/tags.json', { projectIds: '0,7', page: 1 });
  await scene.test
    .visitor(BETA)
    .post('/tasks/30001/time_entries.json', { 'time-entry': { hours: 1 } });
  expect(await scene.test.control.requests()).toMatchObject([
    {
      order: 1,
      method: 'GET',
      host: ACME,
      path: '/projects/api/v3/tags.json',
      query: [
        ['projectIds', '0,7'],
        ['page', '1'],
      ],
      account: MAIN_EMAIL,
    },
    { order: 2, method: 'POST', host: BETA, body: '{"time-entry":{"hours":1}}' },
  ]);
  expect(await scene.test.control.requests({ host: BETA, account: MAIN_EMAIL })).toEqual([]);
  expect(await scene.test.control.requests({ path: '/tasks/*/time_entries.json' })).toHaveLength(1);
});

describe('faults', () => {
  const NEW_LOG = '/tasks/30002/time_entries.json';
  const log = () => scene.nora.post(NEW_LOG, { 'time-entry': { hours: 1, minutes: 0 } });
  const countLogs = async (): Promise<number> =>
    (await scene.test.control.records(ACME, 'timeLogs')).length;

  it.each<[string, FaultRule['fault'], number, number | 'no answer']>([
    ['an error in place of the change', { answer: { status: 503 } }, 0, 503],
    ['an error after the change', { answer: { status: 504 }, stored: true }, 1, 504],
    ['a connection closed before the change', { instead: 'close' }, 0, 'no answer'],
    ['a connection closed after it', { instead: 'close', stored: true }, 1, 'no answer'],
    ['a body that is cut short', { cutBodyAt: 5 }, 1, 'no answer'],
  ])('%s', async (_what, fault, stored, status) => {
    const before = await countLogs();
    await scene.test.control.fault({
      host: ACME,
      method: 'POST',
      path: '/tasks/*',
      times: 1,
      fault,
    });
    const answer = await log().catch(() => undefined);
    expect(answer?.status ?? 'no answer').toBe(status);
    expect(await countLogs()).toBe(before + stored);
    expect((await log()).status).toBe(201);
  });

  it('change single fields of the real answer', async () => {
    await scene.test.control.fault({
      path: NEW_LOG,
      skip: 1,
      fault: { merge: { timeLogId: null }, dropHeaders: ['id'], headers: { 'X-Pages': '9' } },
    });
    expect((await log()).body).toHaveProperty('timeLogId');
    const changed = await log();
    expect(changed.body).toEqual({ STATUS: 'OK' });
    expect(changed.headers).not.toHaveProperty('id');
    expect(changed.headers).toHaveProperty('x-pages', '9');
  });

  it('hold an answer back until it is released', async () => {
    const before = await countLogs();
    const held = await scene.test.control.fault({ path: NEW_LOG, fault: { instead: 'hold' } });
    let isAnswered = false;
    const answer = log().then((result) => {
      isAnswered = true;
      return result;
    });
    await scene.test.control.waitForRequests({ path: NEW_LOG });
    await scene.nora.get('/me.json');
    expect([isAnswered, await countLogs()]).toEqual([false, before + 1]);
    await held.release();
    expect((await answer).status).toBe(201);
  });

  it('overlook parameters: the search finds everything, and every page is the first', async () => {
    await scene.test.control.fault({ path: '/tasks.json', fault: { ignoreQuery: ['searchTerm'] } });
    const count = async (query: Record<string, string>): Promise<unknown> =>
      (await scene.nora.get('/tasks.json', query)).headers['x-records'];
    expect(await count({ searchTerm: 'nothing like it' })).toBe(await count({}));
  });

  it('close the door, or show a certificate that nobody trusts', async () => {
    const trusted = scene.test.site.endpoint.keyHash;
    await scene.test.control.connection('refused');
    await expect(scene.nora.get('/me.json')).rejects.toMatchObject({ code: 'ECONNREFUSED' });
    await scene.test.control.connection('untrusted');
    expect(await shownKey()).not.toBe(trusted);
    await scene.test.control.connection('open');
    expect(await shownKey()).toBe(trusted);
    expect((await scene.nora.get('/me.json')).status).toBe(200);
  });

  /** Hash of the public key that the site proves, as browsers compare it. */
  const shownKey = async (): Promise<string> => {
    const options = { port: scene.test.site.port, servername: ACME, rejectUnauthorized: false };
    const socket = connect(options);
    await once(socket, 'secureConnect');
    const key = socket.getPeerX509Certificate()?.publicKey.export({ type: 'spki', format: 'der' });
    socket.destroy();
    return createHash('sha256')
      .update(key ?? '')
      .digest('base64');
  };

  it('answer plain text and a reason of their own', async () => {
    await scene.test.control.fault({
      query: { filter: 'overdue' },
      fault: { answer: { status: 429, reason: 'Slow down', body: 'Too many requests' } },
    });
    expect((await scene.nora.get('/tasks.json', { filter: 'active' })).status).toBe(200);
    expect(await scene.nora.get('/tasks.json', { filter: 'overdue' })).toMatchObject({
      status: 429,
      reason: 'Slow down',
      body: 'Too many requests',
    });
  });
});

it('tells listeners of a change that can be read already', async () => {
  const told: [string, boolean][] = [];
  const stop = scene.test.world.onChange(({ installation, itemType, actionType, itemId }) => {
    told.push([`${itemType} ${actionType}`, installation.timers.get(itemId) !== undefined]);
  });
  const made = await scene.nora.post('/projects/api/v3/me/timers.json', {
    timer: { projectId: 1001 },
  });
  await scene.nora.delete(`/projects/api/v3/me/timers/${made.headers.id}.json`);
  stop();
  // The site lets one timer run at a time, so the seeded one pauses first.
  expect(told).toEqual([
    ['usertimer paused', true],
    ['usertimer added', true],
    ['usertimer deleted', false],
  ]);
});
