import { once } from 'node:events';
import type { ServerResponse } from 'node:http';
import { Writable } from 'node:stream';
import { mergePatch } from '../faults/merge-patch';
import type { Fault } from '../faults/rules';
import type { SiteReply } from '../routes';

/** Sends an answer, with what a fault does to it on its way. */
export async function sendReply(
  response: ServerResponse,
  reply: SiteReply,
  fault: Fault = {},
): Promise<void> {
  response.statusCode = reply.status ?? 200;
  if (reply.reason) response.statusMessage = reply.reason;
  let body = fault.merge ? mergePatch(reply.body, fault.merge) : reply.body;
  if (reply.write && fault.trickle) body = await writtenBytes(reply.write);
  const { bytes, contentType } = encoded(body);
  if (contentType) response.setHeader('Content-Type', contentType);
  for (const [name, value] of Object.entries({ ...reply.headers, ...fault.headers })) {
    response.setHeader(name, value);
  }
  for (const name of fault.dropHeaders ?? []) response.removeHeader(name);
  if (reply.write && !fault.trickle) {
    if (fault.cutBodyAt !== undefined) endAfter(response, fault.cutBodyAt);
    await reply.write(response);
    return;
  }
  if (!fault.dropHeaders?.some((name) => name.toLowerCase() === 'content-length')) {
    response.setHeader('Content-Length', bytes.length);
  }
  if (fault.cutBodyAt !== undefined) {
    response.write(bytes.subarray(0, fault.cutBodyAt), () => response.destroy());
    return;
  }
  if (fault.trickle) await trickle(response, bytes, fault.trickle);
  else response.end(bytes);
}

/** Ends the connection once that much of an answer has been written. */
function endAfter(response: ServerResponse, bytes: number): void {
  const write = response.write.bind(response);
  let left = bytes;
  response.write = (piece: Buffer): boolean => {
    const isLast = piece.length >= left;
    const sent = write(piece.subarray(0, left), () => isLast && response.destroy());
    left -= Math.min(left, piece.length);
    return sent;
  };
}

/** What an answer that writes itself would send. */
async function writtenBytes(write: NonNullable<SiteReply['write']>): Promise<Buffer> {
  const chunks: Buffer[] = [];
  const collector = new Writable({
    write(chunk: Buffer, _encoding, done) {
      chunks.push(chunk);
      done();
    },
  });
  const finished = once(collector, 'finish');
  // Headers stand in the reply, so an answer only writes, waits for room and ends.
  await write(collector as unknown as ServerResponse);
  await finished;
  return Buffer.concat(chunks);
}

function encoded(body: unknown): { bytes: Buffer; contentType?: string } {
  if (body === undefined) return { bytes: Buffer.alloc(0) };
  if (Buffer.isBuffer(body)) return { bytes: body, contentType: 'application/octet-stream' };
  if (typeof body === 'string') {
    return { bytes: Buffer.from(body), contentType: 'text/plain; charset=utf-8' };
  }
  return {
    bytes: Buffer.from(JSON.stringify(body)),
    contentType: 'application/json; charset=utf-8',
  };
}

async function trickle(
  response: ServerResponse,
  bytes: Buffer,
  { bytes: step, everyMs }: { bytes: number; everyMs: number },
): Promise<void> {
  for (let sent = 0; sent < bytes.length && !response.destroyed; sent += step) {
    response.write(bytes.subarray(sent, sent + step));
    await new Promise((resolve) => setTimeout(resolve, everyMs));
  }
  response.end();
}
