import { once } from 'node:events';
import type { Server } from 'node:https';
import type { Duplex } from 'node:stream';
import { newCertificate, type SiteCertificate } from './certificate';
import { listen } from './listen';

/** How the site can be reached: as usual, not at all, or with a certificate that nobody trusts. */
export type ConnectionState = 'open' | 'refused' | 'untrusted';

/** The server's door: its port, its certificate, and who stands in it. */
export class SiteConnection {
  private readonly sockets = new Set<Duplex>();
  private state: ConnectionState = 'open';
  private port = 0;

  constructor(
    private readonly server: Server,
    private readonly certificate: SiteCertificate,
  ) {
    server.on('connection', (socket) => {
      this.sockets.add(socket);
      socket.on('close', () => this.sockets.delete(socket));
    });
  }

  async open(port: number): Promise<number> {
    this.port = await listen(this.server, port);
    return this.port;
  }

  /** Ends what is connected: the new state counts for every request from here on. */
  async change(state: ConnectionState): Promise<void> {
    if (state === this.state) return;
    if (this.state === 'refused') await listen(this.server, this.port);
    const isTrusted = state !== 'untrusted';
    this.server.setSecureContext(isTrusted ? this.certificate : await newCertificate(['nobody']));
    this.state = state;
    if (state === 'refused') await this.close();
    else this.endAll();
  }

  async close(): Promise<void> {
    if (!this.server.listening) return;
    const closed = once(this.server, 'close');
    this.server.close();
    this.endAll();
    await closed;
  }

  private endAll(): void {
    for (const socket of this.sockets) socket.destroy();
  }
}
