import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import path from 'node:path';

/** Names the folder with the built view; runs for tests have none. */
export const VIEW_FOLDER_VARIABLE = 'LUMIVANE_DESKTOP_VIEW';

const files: Record<string, { name: string; type: string }> = {
  '/': { name: 'index.html', type: 'text/html; charset=utf-8' },
  '/view.js': { name: 'view.js', type: 'text/javascript; charset=utf-8' },
  '/view.css': { name: 'view.css', type: 'text/css; charset=utf-8' },
};

export async function serveView(address: string, response: ServerResponse): Promise<void> {
  const folder = process.env[VIEW_FOLDER_VARIABLE];
  const file = files[address];
  if (!folder || !file) {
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
