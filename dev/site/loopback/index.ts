import {
  createServer,
  type IncomingMessage,
  type OutgoingHttpHeaders,
  type ServerResponse,
} from 'node:http';
import { Agent, request } from 'node:https';
import { appLinkOf, siteHostOf, throughLoopback } from '../../loopback-address';
import { listen } from '../server/listen';
import { sendReply } from '../server/reply';
import { handoverPage } from './handover-page';

export interface Loopback {
  port: number;
  close(): void;
}

interface Gateway {
  site: { port: number };
  /** Its own port, once it has one. */
  port: number;
  agent: Agent;
  /** Hands a link of the app's own scheme over; false = no app takes it. */
  followAppLink: (link: string) => Promise<boolean>;
}

/** Opens the site to the person's own browser, which finds none of its names. */
export async function openLoopback(
  site: Gateway['site'],
  followAppLink: Gateway['followAppLink'],
): Promise<Loopback> {
  // The site's certificate is its own; nobody else answers on the loopback address.
  const agent = new Agent({ keepAlive: true, rejectUnauthorized: false });
  const gateway: Gateway = { site, port: 0, agent, followAppLink };
  const server = createServer((incoming, response) => {
    const link = appLinkOf(incoming.headers.host ?? '', incoming.url ?? '/');
    if (link === undefined) passOn(gateway, incoming, response);
    else void followAppLink(link).then((isTaken) => sendReply(response, handoverPage(isTaken)));
  });
  gateway.port = await listen(server, 0);
  return {
    port: gateway.port,
    close() {
      agent.destroy();
      server.close();
      server.closeAllConnections();
    },
  };
}

function passOn(gateway: Gateway, incoming: IncomingMessage, response: ServerResponse): void {
  const { port, site, agent } = gateway;
  const host = siteHostOf(incoming.headers.host ?? '');
  const { method, url: path, headers } = incoming;
  // Forms lead back to the page that sent them, by the name that the site knows.
  const referer = headers.referer?.replace(/^http:\/\/([^/]+)/, (_all, from: string) => {
    return `https://${siteHostOf(from)}`;
  });
  const outgoing = request(
    {
      host: '127.0.0.1',
      port: site.port,
      servername: host,
      agent,
      method,
      path,
      headers: { ...headers, host, ...(referer && { referer }) },
    },
    (answer) => void sendOn(answer, response, port),
  );
  outgoing.on('error', () => response.destroy());
  incoming.pipe(outgoing);
}

async function sendOn(
  answer: IncomingMessage,
  response: ServerResponse,
  port: number,
): Promise<void> {
  const headers: OutgoingHttpHeaders = { ...answer.headers };
  // It allows pictures and connections over https only.
  delete headers['content-security-policy'];
  if (answer.headers.location) headers.location = throughLoopback(answer.headers.location, port);
  headers['set-cookie'] = answer.headers['set-cookie']?.map((one) => one.replace(/; Secure/i, ''));
  if (!headers['set-cookie']) delete headers['set-cookie'];

  if (!/html|javascript/.test(answer.headers['content-type'] ?? '')) {
    response.writeHead(answer.statusCode ?? 502, headers);
    answer.pipe(response);
    return;
  }
  const chunks: Buffer[] = [];
  for await (const chunk of answer) chunks.push(chunk as Buffer);
  const text = throughLoopback(Buffer.concat(chunks).toString(), port);
  headers['content-length'] = Buffer.byteLength(text);
  response.writeHead(answer.statusCode ?? 502, headers).end(text);
}
