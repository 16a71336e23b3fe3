import { request } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { connect } from 'node:net';
import type { Duplex } from 'node:stream';
import { engineEndpoint } from '../electron/core/engine';
import { pageByTarget } from '../electron/core/pages/page-registry';

/*
 * Chromium brings its developer tools along, as a page that talks to another page. Both ways lead
 * through the view's own address, which is the only one that a person surely reaches.
 */

export const TOOLS_ADDRESS = '/devtools/';

export async function serveTools(address: string, response: ServerResponse): Promise<void> {
  const fail = (): void => void response.writeHead(502).end();
  try {
    request(new URL(address, await engineEndpoint()), (answer) => {
      response.writeHead(answer.statusCode ?? 502, answer.headers);
      answer.pipe(response);
    })
      .on('error', fail)
      .end();
  } catch {
    fail();
  }
}

/** Joins the tools with their page. */
export async function connectTools(
  address: string,
  { headers }: IncomingMessage,
  tools: Duplex,
): Promise<void> {
  const endpoint = await engineEndpoint().catch(() => undefined);
  if (!endpoint) {
    tools.destroy();
    return;
  }
  const { host, hostname, port } = new URL(endpoint);
  const page = connect(Number(port), hostname);
  // Chromium refuses a page that names another origin than its own.
  const passed = { ...headers, host, origin: undefined };
  const lines = Object.entries(passed).flatMap(([name, value]) =>
    value === undefined ? [] : [`${name}: ${String(value)}`],
  );
  page.write([`GET ${address} HTTP/1.1`, ...lines, '', ''].join('\r\n'));
  tools.pipe(page).pipe(tools);
  tools.on('error', () => page.destroy());
  page.on('error', () => tools.destroy());
  page.on('close', () => {
    tools.destroy();
    pageByTarget(address.split('/').at(-1) ?? '')?.look.restoreColors();
  });
}
