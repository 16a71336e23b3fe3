import { createServer } from 'node:https';
import { join } from 'node:path';
import { apiRoutes } from './api';
import { routes as assistantRoutes } from './assistant';
import { FaultSwitchboard } from './faults/switchboard';
import { routes as feedRoutes } from './feeds';
import { firstDay } from './kept/first-day';
import { WorldFile } from './kept/world-file';
import { attachLiveSocket } from './live';
import { tellPagesOfTimers } from './live/page-news';
import { routes as pageRoutes } from './pages';
import type { SiteRoute } from './routes';
import { siteCertificate } from './server/certificate';
import { SiteConnection } from './server/connection';
import { controlOperations } from './server/control';
import { startControlServer } from './server/control-server';
import { handleRequest } from './server/handler';
import { SITE_HOSTS } from './server/hosts';
import { RequestLog } from './server/request-log';
import { Router } from './server/router';
import { routes as signInRoutes } from './sign-in';
import { routes as storageRoutes } from './storage';
import { Contents } from './world/contents';
import { World } from './world/world';

interface SiteOptions {
  /** Holds the certificate and the bytes of files. */
  folder: string;
  /** Goes on with the records that the folder holds, and keeps them there. */
  keepsWorld?: boolean;
  /** A free one when left out. */
  port?: number;
}

export interface Site {
  port: number;
  /** Where the site answers under its real names, and how a browser knows that it can trust it. */
  endpoint: {
    port: number;
    /** Base64 SHA-256 of the certificate's public key. */
    keyHash: string;
    hosts: string[];
  };
  /** The same for a Chromium that is started by hand. */
  browserSwitches: string[];
  hosts: typeof SITE_HOSTS & { installations: string[] };
  /** The state itself, for tests that run in the same process. */
  world: World;
  /** Where `connectSite` of ./client reaches the site. */
  controlAddress: string;
  stop(): Promise<void>;
}

/** Routes of all parts of the service; earlier ones win. */
export const ROUTES: SiteRoute[] = [
  // Before the API, whose file records answer every name in their folder.
  ...storageRoutes,
  ...apiRoutes,
  ...signInRoutes,
  ...assistantRoutes,
  ...feedRoutes,
  // Last, since its pages answer every address that is left.
  ...pageRoutes,
];

export async function startSite(options: SiteOptions): Promise<Site> {
  const certificate = await siteCertificate(options.folder, certificateNames());
  const world = new World(firstDay, new Contents(join(options.folder, 'contents')));
  const kept = options.keepsWorld
    ? new WorldFile(world, join(options.folder, 'world.json'))
    : undefined;
  kept?.load();
  const log = new RequestLog();
  const faults = new FaultSwitchboard();
  const parts = { world, log, faults, router: new Router(ROUTES) };

  const server = createServer(certificate, (incoming, response) => {
    const handled = handleRequest(parts, incoming, response).finally(() => kept?.saveSoon());
    handled.catch((error: unknown) => {
      // A client that left is no fault of the site; anything else has to be seen.
      if (incoming.destroyed && !incoming.complete) return;
      console.error(`${incoming.method} ${incoming.url}:`, error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    });
  });
  // Longer than a browser leaves a connection unused, so that no write meets a closing one.
  server.keepAliveTimeout = 10 * 60_000;

  const connection = new SiteConnection(server, certificate);
  const live = attachLiveSocket(server, world);
  tellPagesOfTimers(server, world);
  const operations = controlOperations({ world, log, faults, live, connection });
  const control = await startControlServer(operations);
  const port = await connection.open(options.port ?? 0);
  const { keyHash } = certificate;
  // The reserved domain as a whole: outside hosts answer here as well.
  const host = '*.example';
  return {
    port,
    endpoint: { port, keyHash, hosts: [host] },
    browserSwitches: [
      `--host-resolver-rules=MAP ${host} 127.0.0.1:${port}`,
      `--ignore-certificate-errors-spki-list=${keyHash}`,
      '--no-proxy-server',
    ],
    hosts: { ...SITE_HOSTS, installations: world.installations.map(({ host }) => host) },
    world,
    controlAddress: control.address,
    async stop() {
      faults.clear();
      control.server.close();
      control.server.closeAllConnections();
      await connection.close();
      await kept?.save();
    },
  };
}

/** One name for each level that is in use: "*" covers a single one. */
function certificateNames(): string[] {
  const { centralDomain, central, live, storage, feed } = SITE_HOSTS;
  return [`*.${centralDomain}`, `*.${storage}`, ...central, ...Object.values(live), storage, feed];
}
