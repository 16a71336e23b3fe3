import { randomBytes } from 'node:crypto';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { ControlOperations } from './control';
import { listen } from './listen';

/**
 * Serves the control operations on the loopback address, apart from the site, so that no page of
 * the app can reach them by accident. The random part of the address keeps other programs out.
 */
export async function startControlServer(
  operations: ControlOperations,
): Promise<{ server: Server; address: string }> {
  const secret = randomBytes(16).toString('hex');
  const server = createServer((incoming, response) => {
    const name = (incoming.url ?? '').slice(secret.length + 2);
    if (!incoming.url?.startsWith(`/${secret}/`) || !(name in operations)) {
      response.writeHead(404).end();
      return;
    }
    perform(operations, name as keyof ControlOperations, incoming).then(
      (result) => response.end(JSON.stringify({ result })),
      (error: unknown) => response.writeHead(400).end(JSON.stringify({ error: String(error) })),
    );
  });
  const port = await listen(server, 0);
  return { server, address: `http://127.0.0.1:${port}/${secret}` };
}

async function perform(
  operations: ControlOperations,
  name: keyof ControlOperations,
  incoming: IncomingMessage,
): Promise<unknown> {
  const chunks: Buffer[] = [];
  for await (const chunk of incoming) chunks.push(chunk as Buffer);
  const text = Buffer.concat(chunks).toString();
  // The typed client is the only caller: it sends the argument that the operation takes.
  const operation = operations[name] as (argument: unknown) => unknown;
  return operation(text ? JSON.parse(text) : undefined);
}
