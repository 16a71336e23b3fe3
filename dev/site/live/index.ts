import type { Server } from 'node:https';
import createSocketServer, { type Socket } from 'socket.io';
import type { Installation, Person, WorldChange } from '../world/records';
import type { World } from '../world/world';

const SERVER_VERSION = '2.5.1';
const AFTER_ANSWER_MS = 40;

export interface LiveSocket {
  /** Refuses everybody who signs in from now on, as when their token has expired. */
  refuseSignIns(refuses: boolean): void;
  /** Ends all connections; clients may come back. */
  disconnectAll(): void;
  /** Sends any payload to everybody who is signed in on a site, also one that makes no sense. */
  sendNotice(site: Installation, payload: unknown): void;
  /** The ids of the sockets that are signed in on a site. */
  socketIds(site: Installation): string[];
}

/**
 * Tells signed-in clients what changes on their site. A client connects below its site's id; the
 * change's own requests carry no socket id, so its events carry none either.
 */
export function attachLiveSocket(server: Server, world: World): LiveSocket {
  const clients = new Map<Socket, Person | undefined>();
  let refuses = false;
  const io = createSocketServer(server, {
    path: '/socket.io',
    serveClient: false,
    transports: ['websocket'],
    pingInterval: 25_000,
    pingTimeout: 5_000,
  });

  io.on('connection', (socket) => {
    clients.set(socket, undefined);
    socket.on('auth', (message) => {
      const person = refuses ? undefined : signedInPerson(world, socket, message);
      clients.set(socket, person);
      socket.emit('authResult', {
        authenticated: person !== undefined,
        serverVersion: SERVER_VERSION,
      });
    });
    socket.on('disconnect', () => clients.delete(socket));
  });

  const clientsOf = (site: Installation): [Socket, Person][] =>
    [...clients].flatMap(([socket, person]) =>
      person?.installationId === site.id ? [[socket, person] as [Socket, Person]] : [],
    );

  world.onChange((change) => {
    const payload = { eventInfo: eventInfo(change) };
    const tell = (): void => {
      for (const [socket, person] of clientsOf(change.installation)) {
        if ((change.audienceId ?? person.id) === person.id) socket.emit('eventNotice', payload);
      }
    };
    // Whoever made the change hears of it before the answer or after it; clients meet both.
    if (change.itemId % 2 === 1) tell();
    else setTimeout(tell, AFTER_ANSWER_MS).unref();
  });

  return {
    refuseSignIns: (value) => {
      refuses = value;
    },
    disconnectAll: () => {
      for (const socket of clients.keys()) socket.disconnect(true);
    },
    sendNotice: (site, payload) => {
      for (const [socket] of clientsOf(site)) socket.emit('eventNotice', payload);
    },
    socketIds: (site) => clientsOf(site).map(([socket]) => socket.id),
  };
}

/** The token decides who it is; path and message have to name the same site and person. */
function signedInPerson(world: World, socket: Socket, message: unknown): Person | undefined {
  const fields = message && typeof message === 'object' ? { ...message } : {};
  const { installationId, userId, authToken } = fields as Record<string, unknown>;
  const person = world.signIns.personOfSocketToken(String(authToken));
  const site = /^\/socket\.io\/(\d+)\//.exec(socket.handshake.url)?.[1];
  const isTheirs =
    site === String(person?.installationId) &&
    String(installationId) === site &&
    String(userId) === String(person?.id);
  return isTheirs ? person : undefined;
}

function eventInfo({ actionType, itemType, itemId, userId, extraInfo }: WorldChange): object {
  return { actionType, itemType, itemId, userId, extraInfo: extraInfo ?? {} };
}
