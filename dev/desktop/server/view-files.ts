import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import path from 'node:path';

const files: Record<string, { name: string; type: string }> = {
  '/': { name: 'index.html', type: 'text/html; charset=utf-8' },
  '/view.js': { name: 'view.js', type: 'text/javascript; charset=utf-8' },
  '/view.css': { name: 'view.css', type: 'text/css; charset=utf-8' },
};

/** Answers with a file of the built view, which lies in a folder of its own. */
export async function serveView(
  folder: string,
  address: string,
  response: ServerResponse,
): Promise<void> {
  const file = files[address];
  if (!file) {
    response.writeHead(404).end();
    return;
  }
  try {
    const content = await readFile(path.join(folder, file.name));
    response.writeHead(200, {
      'content-type': file.type,
      'cache-control': 'no-store',
      'referrer-policy': 'no-referrer',
    });
    response.end(content);
  } catch {
    response.writeHead(404).end();
  }
}
