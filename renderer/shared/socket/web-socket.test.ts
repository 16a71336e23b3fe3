import type { ApiReply } from '@common/requests/records';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

const START = Date.parse('2027-03-04T10:00:00Z');

/** What the library gives, without a network. */
class FakeSocket {
  static made: FakeSocket[] = [];
  readonly id = `socket-${FakeSocket.made.push(this)}`;
  connected = false;
  readonly emit = vi.fn();
  private listeners: Record<string, (payload?: unknown) => void> = {};

  constructor(
    readonly server: string,
    readonly options: object,
  ) {}

  on(event: string, listener: (payload?: unknown) => void): void {
    this.listeners[event] = listener;
  }
  removeAllListeners(): void {
    this.listeners = {};
  }
  connect(): void {
    this.connected = true;
    this.hear('connect');
  }
  disconnect(): void {
    this.connected = false;
    this.hear('disconnect', 'io client disconnect');
  }
  hear(event: string, payload?: unknown): void {
    this.listeners[event]?.(payload);
  }
}

vi.mock('socket.io-client', () => ({
  default: (server: string, options: object) => new FakeSocket(server, options),
}));

const person = { id: 12, 'first-name': 'Nora', 'last-name': 'Berg' };
const auth = { token: 'secret', timestamp: 5 };
const environment = { serviceUrls: { notificationServer: 'https://live.lumivane.example' } };

/** A new page, because each has one socket. */
async function openPage(
  answerPerson: () => ApiReply = () => jsonReply({ person: { ...person, auth } }),
) {
  vi.resetModules();
  FakeSocket.made = [];
  setActivePinia(createPinia());
  let attempts = 0;
  const { desktop, sent, emit } = createTestBridge({
    async apiRequest({ url }) {
      if (url.includes('account.json')) return jsonReply({ account: { id: 3, environment } });
      attempts += 1;
      return answerPerson();
    },
  });
  // The page's client reads the account that this copy of the store holds.
  const { useAccountStore } = await import('@shared/accounts/account-store');
  const accountStore = useAccountStore();
  accountStore.currentAccount = accountRecord('a');
  const { useWebSocket } = await import('./web-socket');
  const { hostServiceSocket } = await import('./host-service-socket');
  const host = () =>
    hostServiceSocket({
      ipc: desktop.channels,
      accountStore,
      timerStore: { setWebSocketAuthenticated: () => {} },
    });
  return { socket: useWebSocket(), attempts: () => attempts, accountStore, host, sent, emit };
}

function setHidden(isHidden: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  document.dispatchEvent(new Event('visibilitychange'));
}

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('signs in at each connection, and hands events to everybody who waits for them', async () => {
  const { socket } = await openPage();
  const heard = vi.fn();
  socket.onEvent('task', () => {
    throw new Error('broken');
  });
  socket.onEvent('task', heard);
  socket.connect();
  await vi.waitFor(() => expect(FakeSocket.made).toHaveLength(1));
  const [own] = FakeSocket.made;
  expect(own).toMatchObject({
    server: 'https://live.lumivane.example',
    options: { path: '/socket.io/3', transports: ['websocket'] },
  });
  own?.connect();
  own?.connect();
  expect(own?.emit.mock.calls).toEqual(
    Array(2).fill([
      'auth',
      {
        clientVersion: 1.1,
        installationId: 3,
        userId: 12,
        fname: 'Nora',
        lname: 'Berg',
        authToken: 'secret',
        timestamp: 5,
      },
    ]),
  );
  expect(socket.formattedMessages.value).not.toContain('secret');
  own?.hear('authResult', { authenticated: true, serverVersion: '2' });
  expect(socket.isAuthenticated.value).toBe(true);

  const eventInfo = {
    actionType: 'edited',
    itemType: 'task',
    itemId: 7,
    userId: 12,
    extraInfo: '',
  };
  own?.hear('eventNotice', { eventInfo, socketId: 'other' });
  own?.hear('eventNotice', { socketId: 'other' });
  const { itemType: _itemType, ...event } = eventInfo;
  expect(heard.mock.calls).toEqual([[{ ...event, socketId: 'other' }]]);
});

it('signs in anew when its credentials have become too old, but not for ever', async () => {
  const { socket, attempts } = await openPage();
  const signIn = (authenticated: boolean): void => {
    FakeSocket.made.at(-1)?.connect();
    FakeSocket.made.at(-1)?.hear('authResult', { authenticated });
  };
  socket.connect();
  await vi.advanceTimersByTimeAsync(1000);
  signIn(true);
  signIn(false);
  await vi.advanceTimersByTimeAsync(1000);
  expect([attempts(), FakeSocket.made.length]).toEqual([2, 2]);
  signIn(false);
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect([attempts(), socket.connectionError.value]).toEqual([2, 'Authentication failed']);
});

it('comes back after the service ended the connection, but leaves one alone that always does', async () => {
  const { socket } = await openPage();
  socket.connect();
  await vi.advanceTimersByTimeAsync(0);
  const isBackAfter = async (heldSeconds: number, seconds: number): Promise<boolean> => {
    const [count, own] = [FakeSocket.made.length, FakeSocket.made.at(-1)];
    own?.connect();
    await vi.advanceTimersByTimeAsync(heldSeconds * 1000);
    own?.hear('disconnect', 'io server disconnect');
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return FakeSocket.made.length > count;
  };
  for (const seconds of [5, 5, 5, 5, 5, 5, 5]) expect(await isBackAfter(61, seconds)).toBe(true);
  for (const seconds of [15, 30, 60, 120]) expect(await isBackAfter(1, seconds)).toBe(true);
  expect(await isBackAfter(1, 3600)).toBe(false);
  socket.disconnect();
});

it('tries again less and less often, and anew when the network is back', async () => {
  const { socket, attempts } = await openPage(() => jsonReply({ person }));
  socket.connect();
  const counts = [];
  for (const seconds of [1, 5, 15, 30, 60, 120, 3600]) {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    counts.push(attempts());
  }
  expect(counts).toEqual([1, 2, 3, 4, 5, 6, 6]);
  expect(socket.connectionError.value).toBe('User authentication data not available');
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(5000);
  expect(attempts()).toBe(8);
  socket.disconnect();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(attempts()).toBe(8);
});

it('opens nothing after a disconnect that came first', async () => {
  const { socket } = await openPage();
  socket.connect();
  socket.disconnect();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([FakeSocket.made, socket.connectionError.value]).toEqual([[], null]);
});

it('rests while the page is hidden for long, and goes on with the same socket', async () => {
  const { socket } = await openPage();
  socket.connect();
  await vi.waitFor(() => expect(FakeSocket.made).toHaveLength(1));
  FakeSocket.made[0]?.connect();
  setHidden(true);
  await vi.advanceTimersByTimeAsync(59_000);
  expect(socket.isConnected.value).toBe(true);
  await vi.advanceTimersByTimeAsync(1000);
  expect(socket.isConnected.value).toBe(false);
  setHidden(false);
  expect([socket.isConnected.value, FakeSocket.made.length]).toEqual([true, 1]);
});

it('hands events on with their account, and follows to another account', async () => {
  const { host, accountStore, sent, emit } = await openPage();
  host();
  await vi.waitFor(() => expect(FakeSocket.made).toHaveLength(1));
  FakeSocket.made[0]?.connect();
  accountStore.currentAccount = accountRecord('b');
  await vi.advanceTimersByTimeAsync(400);
  expect(FakeSocket.made.map(({ connected }) => connected)).toEqual([false]);
  await vi.advanceTimersByTimeAsync(200);
  expect(FakeSocket.made).toHaveLength(2);
  FakeSocket.made[1]?.connect();

  sent.length = 0;
  const eventInfo = { actionType: 'paused', itemType: 'usertimer', itemId: 7, userId: 12 };
  FakeSocket.made[1]?.hear('eventNotice', { eventInfo, socketId: 'other' });
  const relayed = expect.objectContaining({ socketId: 'socket-2', accountUuid: 'b' });
  expect(sent.map(({ channel, args }) => [channel, args[0]])).toEqual([
    ['websocket-timer-event', relayed],
    ['websocket-time-assistant-event', relayed],
  ]);

  emit('websocket-control', 'disconnect');
  expect(FakeSocket.made[1]?.connected).toBe(false);
});
