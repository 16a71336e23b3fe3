import { randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { Server } from 'node:http';
import path from 'node:path';
import { WebSocketServer } from 'ws';
import { currentEngine } from '../electron/core/engine';
import { readSettings, SETTINGS_VARIABLE } from '../settings';
import { publishAddress, TOKEN_VARIABLE } from './address';
import type { DesktopAddress } from './address';
import { serveClient } from './client';
import { connectTools, serveTools, TOOLS_ADDRESS } from './developer-tools';
import { DROP_ADDRESS, receiveDroppedFile } from './dropped-files';
import { tellErrors } from './errors';
import './folders';
import './last-display';
import { quitWithOwner } from './owner';
import { sharePageClipboard } from './page-clipboard';
import { serveView } from './view-files';
import { provideXdgMime } from './xdg-mime';
import { provideXdgOpen } from './xdg-open';

export interface ControlServer {
  address: DesktopAddress;
  close(): void;
}

/** The first part of each request's path is the token. */
function knowsToken(token: string, url: string | undefined): boolean {
  const given = Buffer.from(url?.split('/')[1] ?? '');
  const wanted = Buffer.from(token);
  return given.length === wanted.length && timingSafeEqual(given, wanted);
}

const PORT_ATTEMPTS = 20;
const PORT_PAUSE_MS = 100;

/**
 * Answers the port: the wanted one, which a leaving run may still hold for a moment, or another when
 * a stranger has taken it.
 */
async function listen(server: Server, port: number): Promise<number> {
  for (let attempt = 1; ; attempt += 1) {
    try {
      server.listen(attempt < PORT_ATTEMPTS ? port : 0, '127.0.0.1');
      await once(server, 'listening');
      break;
    } catch (error) {
      if (attempt === PORT_ATTEMPTS) throw error;
      await new Promise((resolve) => setTimeout(resolve, PORT_PAUSE_MS));
    }
  }
  const bound = server.address();
  if (bound === null || typeof bound === 'string')
    throw new Error('The control server has no port');
  return bound.port;
}

/**
 * Lets the driver and the view reach the controls. It listens on the loopback address only, and
 * every path begins with a random token, so that pages in the person's browser can't find it.
 */
export async function startControlServer(viewFolder: string): Promise<ControlServer> {
  const settings = readSettings(process.env);
  const token = process.env[TOKEN_VARIABLE] ?? randomBytes(24).toString('hex');
  const home = path.resolve(settings.home);
  tellErrors();
  quitWithOwner();
  sharePageClipboard();
  const stopXdgOpen = provideXdgOpen(home);
  provideXdgMime(path.join(home, '.programs'));

  const server = createServer((request, response) => {
    if (!knowsToken(token, request.url)) {
      response.writeHead(404).end();
      return;
    }
    const address = request.url?.slice(token.length + 1) ?? '';
    if (request.method === 'POST' && address.startsWith(DROP_ADDRESS)) {
      void receiveDroppedFile(home, address, request, response);
    } else if (address.startsWith(TOOLS_ADDRESS)) {
      void serveTools(address, response);
    } else {
      void serveView(viewFolder, address, response);
    }
  });
  const sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });
  server.on('upgrade', (request, socket, head) => {
    if (!knowsToken(token, request.url)) {
      socket.destroy();
      return;
    }
    const address = request.url?.slice(token.length + 1) ?? '';
    if (address.startsWith(TOOLS_ADDRESS)) void connectTools(address, request, socket);
    else sockets.handleUpgrade(request, socket, head, serveClient);
  });

  const port = await listen(server, settings.controlPort);
  // The app decides when the process ends.
  server.unref();
  const address = { port, token, pid: process.pid };
  // Before the browser runs, nobody could see anything there.
  void Promise.resolve(currentEngine()?.started).then(
    () => publishAddress(address),
    () => undefined,
  );
  // A relaunch of the app inherits the environment, and with it the address.
  process.env[TOKEN_VARIABLE] = token;
  process.env[SETTINGS_VARIABLE] = JSON.stringify({ ...settings, controlPort: port });

  return {
    address,
    close() {
      for (const client of sockets.clients) client.terminate();
      server.close();
      stopXdgOpen();
    },
  };
}
