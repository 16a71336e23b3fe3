import { once } from 'node:events';
import { open, type FileHandle } from 'node:fs/promises';
import type { ClientRequest, IncomingMessage } from 'node:http';
import https from 'node:https';
import type { Outcome } from '../requests/send';

interface FileStreaming {
  url: string;
  headers: Readonly<Record<string, string>>;
  path: string;
  size: number;
  modifiedMs: number;
  timeoutMs: number;
  signal: AbortSignal;
  onProgress(loaded: number): void;
}

export type FileOutcome = Outcome | { kind: 'changed' | 'unreadable' };

const PIECE_BYTES = 262_144;
/** Enough of the storage's error answer to hold its code. */
const MAX_ERROR_BYTES = 4096;

/**
 * Puts a file to the storage piece by piece. Electron's own requests either hold the whole body in
 * memory or keep its length to themselves, without which the storage takes nothing. These go
 * through Node instead: past the system's proxy, and with Node's idea of whom to trust. Null when
 * they don't reach the storage; nothing was sent then, and another road may lead there.
 */
export async function streamFile(streaming: FileStreaming): Promise<FileOutcome | null> {
  let file: FileHandle;
  try {
    file = await open(streaming.path);
  } catch {
    return { kind: 'unreadable' };
  }
  try {
    const { size, modifiedMs } = streaming;
    if (!(await isUnchanged(file, size, modifiedMs))) return { kind: 'changed' };
    return await put(file, streaming);
  } catch {
    return { kind: 'unreadable' };
  } finally {
    await file.close().catch(() => undefined);
  }
}

function put(file: FileHandle, streaming: FileStreaming): Promise<FileOutcome | null> {
  const { url, headers, size, timeoutMs, signal } = streaming;
  if (signal.aborted) return Promise.resolve({ kind: 'stopped' });
  return new Promise((resolve) => {
    const over = new AbortController();
    let isConnected = false;
    const request = https.request(url, {
      method: 'PUT',
      // A connection of its own: one that was kept may be gone without a word.
      headers: { ...headers, 'Content-Length': size, Connection: 'close' },
    });
    const settle = (outcome: FileOutcome | null): void => {
      clearTimeout(timer);
      signal.removeEventListener('abort', stop);
      over.abort();
      resolve(outcome);
      request.destroy();
    };
    const stop = (): void => settle({ kind: 'stopped' });
    const timer = setTimeout(() => settle({ kind: 'timed-out' }), timeoutMs);
    signal.addEventListener('abort', stop);

    request.on('socket', (socket) =>
      socket.once('secureConnect', () => {
        isConnected = !socket.destroyed;
      }),
    );
    request.on('error', ({ message }) =>
      settle(
        isConnected ? { kind: 'failed', message, during: 'request', afterRedirect: false } : null,
      ),
    );
    // The storage may refuse before it has everything.
    request.on('response', (response) => void readAnswer(response).then(settle));
    sendBody(file, streaming, request, over.signal).then(
      (isWhole) => isWhole || settle({ kind: 'changed' }),
      () => over.signal.aborted || settle({ kind: 'unreadable' }),
    );
  });
}

/**
 * Holds the last piece back until the file has proved to be the registered one to its end: the
 * storage keeps nothing that isn't whole. Answers whether it was.
 */
async function sendBody(
  file: FileHandle,
  { size, modifiedMs, onProgress }: FileStreaming,
  request: ClientRequest,
  over: AbortSignal,
): Promise<boolean> {
  let sent = 0;
  while (sent < size) {
    const piece = Buffer.allocUnsafe(Math.min(PIECE_BYTES, size - sent));
    const { bytesRead } = await file.read(piece, 0, piece.length, sent);
    const isLast = sent + bytesRead === size;
    if (bytesRead === 0 || (isLast && !(await isUnchanged(file, size, modifiedMs)))) return false;
    over.throwIfAborted();
    const isTaken = request.write(piece.subarray(0, bytesRead));
    if (!isTaken) await once(request, 'drain', { signal: over });
    sent += bytesRead;
    onProgress(sent);
  }
  request.end();
  return true;
}

async function isUnchanged(file: FileHandle, size: number, modifiedMs: number): Promise<boolean> {
  const found = await file.stat();
  return found.isFile() && found.size === size && found.mtimeMs === modifiedMs;
}

async function readAnswer(response: IncomingMessage): Promise<Outcome> {
  const { statusCode: status = 0, statusMessage: statusText = '', headers } = response;
  if (status >= 300 && status <= 399) {
    return { kind: 'redirected', address: headers.location ?? '' };
  }
  const pieces: Buffer[] = [];
  let kept = 0;
  try {
    for await (const piece of response as AsyncIterable<Buffer>) {
      if (kept >= MAX_ERROR_BYTES) break;
      pieces.push(piece);
      kept += piece.length;
    }
  } catch {
    return { kind: 'cut' };
  }
  return {
    kind: 'answered',
    answer: { status, statusText, headers: {}, body: Buffer.concat(pieces) },
  };
}
