import type { ServerResponse } from 'node:http';
import type { SiteReply, SiteRequest } from '../routes';
import { rangeOf } from './ranges';

const CHUNK_BYTES = 256 * 1024;

interface Download {
  name: string;
  contentType: string;
  size: number;
  validator: string;
  /** Bytes from one position to another, the last one left out. */
  read: (from: number, to: number) => Buffer;
  /** Waits that long after each piece. */
  pauseMs?: number;
  /** Bytes of a piece. */
  chunk?: number;
  /** Ends the connection after that many bytes, unless the client resumes. */
  cutAfter?: number;
  isInline?: boolean;
  headers?: Record<string, string>;
}

/** Answers with a download that can be resumed. */
export function sendDownload({ headers }: Pick<SiteRequest, 'headers'>, file: Download): SiteReply {
  const shared = {
    'Accept-Ranges': 'bytes',
    ETag: file.validator,
    'Content-Type': file.contentType,
    'Content-Disposition': disposition(file),
    'Cache-Control': 'private, no-cache',
    ...file.headers,
  };
  const range = rangeOf(headers, file.size, file.validator);
  if (range === 'outside') {
    return { status: 416, headers: { ...shared, 'Content-Range': `bytes */${file.size}` } };
  }
  const { from, to } = range ?? { from: 0, to: file.size };
  return {
    status: range ? 206 : 200,
    headers: {
      ...shared,
      'Content-Length': String(to - from),
      ...(range && { 'Content-Range': `bytes ${from}-${to - 1}/${file.size}` }),
    },
    write: (response) => writePieces(response, file, from, to, range === undefined),
  };
}

/** Names with other letters than ASCII go in the extended form; old clients read the plain one. */
function disposition({ name, isInline }: Download): string {
  const plain = name.replace(/[^\x20-\x7e]|["\\]/g, '_');
  const kind = isInline ? 'inline' : 'attachment';
  return `${kind}; filename="${plain}"; filename*=UTF-8''${encodeURIComponent(name)}`;
}

async function writePieces(
  response: ServerResponse,
  file: Download,
  from: number,
  to: number,
  isFirstTry: boolean,
): Promise<void> {
  const size = file.chunk ?? CHUNK_BYTES;
  const end = isFirstTry && file.cutAfter !== undefined ? Math.min(to, from + file.cutAfter) : to;
  for (let at = from; at < end && !response.destroyed; at += size) {
    const hasRoom = response.write(file.read(at, Math.min(end, at + size)));
    if (!hasRoom) await drained(response);
    if (file.pauseMs) await new Promise((resolve) => setTimeout(resolve, file.pauseMs));
  }
  if (end < to) response.destroy();
  else response.end();
}

/** Waits until the client has taken what was sent, or has left. */
function drained(response: ServerResponse): Promise<void> {
  return new Promise((resolve) => {
    const done = (): void => {
      response.off('drain', done);
      response.off('close', done);
      resolve();
    };
    response.on('drain', done);
    response.on('close', done);
  });
}
