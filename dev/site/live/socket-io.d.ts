/** What the live socket uses of the 2.x server, which brings no types of its own. */
declare module 'socket.io' {
  import type { Server as HttpServer } from 'node:http';
  import type { Server as HttpsServer } from 'node:https';

  export interface Socket {
    id: string;
    handshake: { url: string };
    emit(event: string, payload: unknown): void;
    on(event: string, listener: (payload: unknown) => void): void;
    disconnect(close?: boolean): void;
  }

  export interface Server {
    on(event: 'connection', listener: (socket: Socket) => void): void;
  }

  interface Options {
    path: string;
    serveClient: boolean;
    transports: string[];
    pingInterval: number;
    pingTimeout: number;
  }

  const createServer: (server: HttpServer | HttpsServer, options: Options) => Server;
  export default createServer;
}
