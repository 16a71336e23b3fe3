import { execFile, spawn, spawnSync, type ChildProcess } from 'node:child_process';
import { promisify } from 'node:util';

/** Installed under these names on most Linux systems. */
const PROGRAMS = ['Xvfb', 'openbox', 'xterm', 'xdotool'];

export const missingScreenPrograms = (): string[] =>
  PROGRAMS.filter((name) => spawnSync('which', [name]).status !== 0);

/** A screen of its own, which nobody sees, with real windows of other programs. */
export class RealScreen {
  private readonly processes: ChildProcess[] = [];

  private constructor(readonly display: string) {}

  static async open(): Promise<RealScreen> {
    const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '800x600x24'], {
      stdio: ['ignore', 'pipe', 'ignore'],
    });
    const number = await new Promise<string>((resolve, reject) => {
      server.stdout.once('data', (text: Buffer) => resolve(String(text).trim()));
      server.once('exit', () => reject(new Error('The screen did not come up')));
    });
    const screen = new RealScreen(`:${number}`);
    screen.processes.push(server);
    screen.run('openbox');
    return screen;
  }

  openWindow(program: string, title: string): void {
    this.run('xterm', '-class', program, '-T', title, '-e', 'sleep', '1000');
  }

  async rename(program: string, title: string): Promise<void> {
    await this.act(program, 'set_window', '--name', title);
  }

  async closeWindow(program: string): Promise<void> {
    await this.act(program, 'windowclose');
  }

  close(): void {
    for (const process of this.processes.reverse()) process.kill();
  }

  private run(program: string, ...args: string[]): void {
    this.processes.push(spawn(program, args, { env: this.environment, stdio: 'ignore' }));
  }

  private async act(program: string, ...action: string[]): Promise<void> {
    const command = ['search', '--sync', '--class', program, ...action];
    await promisify(execFile)('xdotool', command, { env: this.environment, timeout: 10_000 });
  }

  private get environment(): NodeJS.ProcessEnv {
    return { ...process.env, DISPLAY: this.display };
  }
}
