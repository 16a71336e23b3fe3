import { afterAll, afterEach, beforeAll, expect, it } from 'vitest';
import connect from 'socket.io-client';
import type { SiteSession } from '../session-client';
import { ACME, startTestSite, type TestSite } from '../testing';

interface Notice {
  eventInfo: { itemType: string; actionType: string; itemId: number };
}

let test: TestSite;
const sockets: SocketIOClient.Socket[] = [];

beforeAll(async () => {
  test = await startTestSite();
});
afterEach(() => {
  for (const socket of sockets.splice(0)) socket.close();
});
afterAll(() => test.stop());

/** Connects as the desktop app does; the answer tells whether the service knows the person. */
async function join(
  session: SiteSession,
  changes: object = {},
): Promise<{ socket: SocketIOClient.Socket; authenticated: boolean }> {
  const { body } = await session.get('/me.json', { includeAuth: 'true' });
  const { person } = body as { person: { id: string; auth: { token: string; timestamp: string } } };
  const site = test.world.installationAt(ACME)?.id;
  // Node's own `WebSocket` can't be told to take the site's certificate. The types are those of an older client.
  const options = { rejectUnauthorized: false, forceNode: true } as object;
  const socket = connect(`https://127.0.0.1:${test.site.port}`, {
    path: `/socket.io/${site}`,
    transports: ['websocket'],
    forceNew: true,
    ...options,
  });
  sockets.push(socket);
  const answer = new Promise<{ authenticated: boolean }>((resolve) => {
    socket.on('authResult', resolve);
  });
  socket.on('connect', () => {
    const { token: authToken, timestamp } = person.auth;
    socket.emit('auth', {
      installationId: site,
      userId: person.id,
      authToken,
      timestamp,
      ...changes,
    });
  });
  return { socket, authenticated: (await answer).authenticated };
}

it('tells people what changes, and whom it concerns only', async () => {
  const nora = await test.signedIn();
  const mine = await join(nora);
  const theirs = await join(await test.signedIn('priya.raman@acme.example'));
  expect([mine.authenticated, theirs.authenticated]).toEqual([true, true]);

  const heardBy = ({ socket }: typeof mine): string[] => {
    const heard: string[] = [];
    socket.on('eventNotice', ({ eventInfo }: Notice) =>
      heard.push(`${eventInfo.itemType} ${eventInfo.actionType}`),
    );
    return heard;
  };
  const [heardByMe, heardByThem] = [heardBy(mine), heardBy(theirs)];

  const site = test.world.installationAt(ACME);
  const task = site?.tasks.find(({ name }) => name === 'Answer the auditor');
  await nora.post('/projects/api/v3/me/timers.json', {
    timer: { projectId: task?.projectId, taskId: task?.id },
  });
  await nora.put(`/tasks/${task?.id}/complete.json`);
  // A notice may overtake the one before it, as on the service.
  await expect
    .poll(() => [...heardByMe].sort(), { timeout: 5000 })
    .toEqual(['task completed', 'usertimer added', 'usertimer paused']);
  expect(heardByThem).toEqual(['task completed']);
});

it.each([
  ['a wrong token', { authToken: 'guessed' }],
  ['another person', { userId: 1 }],
])('does not sign in %s', async (_name, changes) => {
  expect((await join(await test.signedIn(), changes)).authenticated).toBe(false);
});
