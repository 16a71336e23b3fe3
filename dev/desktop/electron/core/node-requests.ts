import https from 'node:https';
import type { TLSSocket } from 'node:tls';
import { isOffline } from './connection';
import { provesKey, routeOf } from './host-route';

/**
 * What the app asks for through Node itself finds the local site as well, as it finds the service
 * on a computer whose name service knows it.
 */
class RoutedAgent extends https.Agent {
  override createConnection(
    ...[options, done]: Parameters<https.Agent['createConnection']>
  ): ReturnType<https.Agent['createConnection']> {
    const { hostname, ...route } = routeOf(new URL(`https://${options.host}`));
    const socket = super.createConnection(
      { ...options, ...route, host: hostname ?? options.host },
      done,
    ) as TLSSocket;
    if (hostname) {
      socket.once('secureConnect', () => {
        if (!provesKey(socket)) socket.destroy(new Error('unable to verify the first certificate'));
      });
    }
    if (isOffline()) socket.destroy(new Error(`getaddrinfo ENOTFOUND ${options.host}`));
    return socket;
  }
}

// A resumed connection shows no certificate.
https.globalAgent = new RoutedAgent({ ...https.globalAgent.options, maxCachedSessions: 0 });
