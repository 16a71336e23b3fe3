import { randomBytes } from 'node:crypto';
import { createServer, type Server, type Socket } from 'node:net';
import { createInterface } from 'node:readline';
import type { FromApp, ToApp } from './messages';

/** A restarted app has to come back within this time. */
const RETURN_LIMIT_MS = 30_000;

/** The command's end of the line to an app on Electron, which may start itself anew. */
export class AppLine {
  readonly token = randomBytes(16).toString('hex');
  /** The app ended, and does not come back. */
  readonly finished: Promise<void>;
  /** The app had a window to show. */
  readonly drawn: Promise<void>;
  /** The first one is the running app; others are launches that hand a link to it. */
  private readonly apps = new Map<Socket, { pid: number }>();
  private server: Server | undefined;
  /** An app came up, whatever became of it. */
  wasJoined = false;
  private comesBack = false;
  private absence: NodeJS.Timeout | undefined;
  private finish: () => void = () => undefined;
  private noteDrawn: () => void = () => undefined;

  constructor() {
    this.finished = new Promise((resolve) => (this.finish = resolve));
    this.drawn = new Promise((resolve) => (this.noteDrawn = resolve));
  }

  /** Answers the port. */
  open(): Promise<number> {
    const server = createServer((socket) => this.accept(socket));
    this.server = server;
    return new Promise((resolve, reject) => {
      server.once('error', reject);
      server.listen(0, '127.0.0.1', () => {
        const address = server.address();
        resolve(typeof address === 'object' && address ? address.port : 0);
      });
    });
  }

  /** False when no app runs that could take it. */
  tell(message: ToApp): boolean {
    const [app] = this.apps.keys();
    app?.write(`${JSON.stringify(message)}\n`);
    return app !== undefined;
  }

  /** Ends an app that doesn't quit. */
  kill(): void {
    for (const { pid } of this.apps.values()) process.kill(pid, 'SIGKILL');
  }

  close(): void {
    clearTimeout(this.absence);
    for (const socket of this.apps.keys()) socket.destroy();
    this.server?.close();
  }

  private accept(socket: Socket): void {
    const lines = createInterface({ input: socket });
    // An app that was killed; the end of the connection follows.
    for (const end of [socket, lines]) end.on('error', () => undefined);
    lines.on('line', (line) => {
      const message = JSON.parse(line) as FromApp;
      if (message.type === 'relaunches') this.comesBack = this.apps.has(socket);
      else if (message.type === 'drawn') this.noteDrawn();
      else if (message.token === this.token) this.join(socket, message);
      else socket.destroy();
    });
  }

  private join(socket: Socket, { pid }: { pid: number }): void {
    clearTimeout(this.absence);
    this.wasJoined = true;
    this.apps.set(socket, { pid });
    socket.on('close', () => {
      this.apps.delete(socket);
      if (this.apps.size > 0) return;
      if (!this.comesBack) return this.finish();
      this.absence = setTimeout(this.finish, RETURN_LIMIT_MS);
      this.comesBack = false;
    });
  }
}
