import { mkdtempSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setPath } from './app/app-folders';
import { startEngine, stopEngine } from './engine';

type Answer = (request: IncomingMessage, response: ServerResponse) => void;

export interface BrowserFixture {
  folder: string;
  /** Address of the test's own server. */
  origin: string;
  /** What the server was asked for. */
  requests: IncomingMessage[];
  /** Writes a file into the test's folder and answers its path. */
  file(name: string, content: string): string;
  restartBrowser(): Promise<void>;
  end(): Promise<void>;
}

/** A browser with a folder of its own, and a server that answers by path. */
export async function startBrowser(
  answers: Record<string, string | Answer>,
): Promise<BrowserFixture> {
  const folder = mkdtempSync(path.join(tmpdir(), 'desktop-test-'));
  setPath('userData', path.join(folder, 'user data'));
  const requests: IncomingMessage[] = [];
  const server = createServer((request, response) => {
    requests.push(request);
    const answer = answers[(request.url ?? '').replace(/\?.*/, '')];
    if (typeof answer === 'function') answer(request, response);
    else response.writeHead(answer ? 200 : 404, { 'content-type': 'text/html' }).end(answer);
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const start = (): Promise<void> =>
    startEngine({
      profile: path.join(folder, 'profile'),
      locale: 'en-US',
      userAgent: 'Test browser',
      headless: true,
    }).started;
  await start();
  return {
    folder,
    requests,
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    file(name, content) {
      const file = path.join(folder, name);
      writeFileSync(file, content);
      return file;
    },
    async restartBrowser() {
      await stopEngine();
      await start();
    },
    async end() {
      await stopEngine();
      server.closeAllConnections();
      server.close();
      // The browser's helpers end a little later than itself, and may still write.
      await rm(folder, { recursive: true, force: true, maxRetries: 10 });
    },
  };
}

/** The events of the given names, in the order in which they come. */
export function recordEvents(emitter: NodeJS.EventEmitter, names: string[]): string[] {
  const seen: string[] = [];
  for (const name of names) emitter.on(name, () => seen.push(name));
  return seen;
}
