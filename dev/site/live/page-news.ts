import type { Server } from 'node:https';
import { WebSocketServer } from 'ws';
import { identityOf } from '../server/identity';
import type { World } from '../world/world';

const NEWS_PATH = '/app/news';

/** Tells open pages of the web app that their person's timers have changed, also while they loaded. */
export function tellPagesOfTimers(server: Server, world: World): void {
  const sockets = new WebSocketServer({ noServer: true });
  let lastChange = 0;
  world.onChange(({ itemType }) => {
    if (itemType === 'usertimer') lastChange = Date.now();
  });
  server.on('upgrade', (request, socket, head) => {
    const { pathname, searchParams } = new URL(request.url ?? '', 'https://site');
    if (pathname !== NEWS_PATH) return;
    const host = (request.headers.host ?? '').replace(/:\d+$/, '');
    const { person } = identityOf(request.headers, host, world);
    if (!person) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (page) => {
      const stop = world.onChange(({ installation, itemType, audienceId }) => {
        const isTheirs = installation.id === person.installationId && audienceId === person.id;
        if (isTheirs && itemType === 'usertimer') page.send('timers');
      });
      if (lastChange >= Number(searchParams.get('since'))) page.send('timers');
      page.on('close', stop).on('error', () => page.terminate());
    });
  });
}
