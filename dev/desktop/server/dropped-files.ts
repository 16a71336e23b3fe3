import { createWriteStream } from 'node:fs';
import { mkdir, mkdtemp } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import path from 'node:path';
import { pipeline } from 'node:stream/promises';

export const DROP_ADDRESS = '/dropped/';

/**
 * Keeps a file that the person dropped on the view and answers its path: a browser hands over a
 * file's content, while the app wants a file on the disk.
 */
export async function receiveDroppedFile(
  home: string,
  address: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<void> {
  const name = path.basename(decodeURIComponent(address.slice(DROP_ADDRESS.length))) || 'file';
  try {
    const folder = path.join(home, 'dropped');
    await mkdir(folder, { recursive: true });
    const file = path.join(await mkdtemp(folder + path.sep), name);
    await pipeline(request, createWriteStream(file));
    response.end(file);
  } catch (error) {
    response.writeHead(500).end(String(error));
  }
}
