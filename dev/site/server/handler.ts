import type { IncomingMessage, ServerResponse } from 'node:http';
import type { FaultSwitchboard } from '../faults/switchboard';
import type { SiteReply, SiteRequest } from '../routes';
import type { World } from '../world/world';
import { hostKindOf } from './hosts';
import { identityOf } from './identity';
import { sendReply } from './reply';
import { KEPT_BODY_BYTES, type RequestLog } from './request-log';
import type { Router } from './router';

interface HandlerParts {
  world: World;
  router: Router;
  log: RequestLog;
  faults: FaultSwitchboard;
}

/** Answers one request: noted, checked for faults and access, then handed to its route. */
export async function handleRequest(
  parts: HandlerParts,
  incoming: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const { world, log, faults } = parts;
  const request = await readRequest(parts, incoming);
  const { method, url } = request;
  log.add({
    at: world.now().toISOString(),
    method,
    host: url.hostname,
    path: url.pathname,
    query: [...url.searchParams],
    headers: request.headers,
    bytes: request.body,
    bodySize: request.upload?.size ?? request.body.length,
    account: request.person?.email,
  });
  response.setHeader('Date', world.now().toUTCString());

  const hit = faults.hit(request);
  const fault = hit?.fault ?? {};
  if (fault.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));

  // An answer or a closed connection in place of the real one leaves the state alone, unless told.
  const isHandled = fault.stored ?? !(fault.answer || fault.instead === 'close');
  for (const name of fault.ignoreQuery ?? []) url.searchParams.delete(name);
  let reply = isHandled ? await answerOf(parts, request) : {};
  if (fault.answer) reply = fault.answer;
  if (hit && fault.instead === 'hold') await faults.untilReleased(hit.id);
  if (fault.instead === 'close') {
    incoming.socket.destroy();
    return;
  }
  await sendReply(response, reply, fault);
}

async function readRequest(
  { world, faults }: HandlerParts,
  incoming: IncomingMessage,
): Promise<SiteRequest> {
  const host = (incoming.headers.host ?? '').toLowerCase().replace(/:\d+$/, '');
  const isUpload = incoming.method === 'PUT' && hostKindOf(host, world) === 'storage';
  const sent = isUpload ? await storedUpload(world, incoming) : { body: await bodyOf(incoming) };
  return {
    ...sent,
    world,
    faults,
    method: incoming.method ?? 'GET',
    // Joined as text: resolved against a base, a path that begins "//" would name another host.
    url: new URL(`https://${host}${incoming.url ?? '/'}`),
    headers: incoming.headers,
    params: {},
    installation: world.installationAt(host),
    ...identityOf(incoming.headers, host, world),
  };
}

async function bodyOf(incoming: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  for await (const chunk of incoming) chunks.push(chunk as Buffer);
  return Buffer.concat(chunks);
}

async function storedUpload(
  { contents }: World,
  incoming: IncomingMessage,
): Promise<Pick<SiteRequest, 'body' | 'upload'>> {
  const upload = await contents.receive(incoming);
  return { upload, body: contents.read(upload, 0, KEPT_BODY_BYTES) };
}

async function answerOf(parts: HandlerParts, request: SiteRequest): Promise<SiteReply> {
  const { url, method, person } = request;
  const hostKind = hostKindOf(url.hostname, parts.world);
  const found = parts.router.find(hostKind, method, url.pathname);
  if (!found) return { status: 404, body: { message: 'Not found' } };
  if (found.route.access !== 'open' && !person) {
    return found.route.access === 'api' ? unauthorized(request) : signInPage(request);
  }
  return found.route.answer({ ...request, params: found.params });
}

/** Clients that show their own sign-in ask for the answer without the browser's password box. */
function unauthorized({ headers }: SiteRequest): SiteReply {
  const asksForNone = headers['x-set-www-authenticate'] === 'false';
  return {
    status: 401,
    headers: asksForNone ? {} : { 'WWW-Authenticate': 'Bearer' },
    body: { message: 'Please sign in' },
  };
}

function signInPage({ url }: SiteRequest): SiteReply {
  const back = encodeURIComponent(url.pathname + url.search);
  return { status: 302, headers: { Location: `/launchpad/login?continue=${back}` } };
}
