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
    if (isOffline()) {
      // Through the request, as a failed look-up comes: nobody listens to the socket yet.
      done?.(new Error(`getaddrinfo ENOTFOUND ${options.host}`), null as never);
      return null;
    }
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
    return socket;
  }
}

// A resumed connection shows no certificate.
https.globalAgent = new RoutedAgent({ ...https.globalAgent.options, maxCachedSessions: 0 });
