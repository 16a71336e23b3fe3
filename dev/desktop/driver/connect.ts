import WebSocket from 'ws';
import type { DesktopAddress } from '../server/address';
import { Connection } from '../server/connection';

/** `ws` offers the browser's own interface beside Node's. */
export function connect({
  port,
  token,
}: Pick<DesktopAddress, 'port' | 'token'>): Promise<Connection> {
  const socket = new WebSocket(`ws://127.0.0.1:${port}/${token}/`);
  return Connection.open(socket as unknown as globalThis.WebSocket);
}
