import type { App, Shell } from 'electron';
import { connect } from 'node:net';
import { createInterface } from 'node:readline';
import { throughLoopback } from '../loopback-address';
import type { FromApp, RunFile, ToApp } from './messages';

interface Electron {
  app: Pick<App, 'quit' | 'relaunch' | 'emit' | 'on'>;
  shell: Pick<Shell, 'openExternal'>;
  platform: NodeJS.Platform;
}

/** Joins the app to the command that started it: quits with it, and tells of restarts. */
export function followCommand({ app, shell, platform }: Electron, run: RunFile): void {
  const command = connect(run.port, '127.0.0.1');
  const tell = (message: FromApp): void => void command.write(`${JSON.stringify(message)}\n`);
  tell({ type: 'started', token: run.token, pid: process.pid });
  command.on('close', () => app.quit());
  const lines = createInterface({ input: command });
  // A command that was killed; the end of the connection follows.
  for (const end of [command, lines]) end.on('error', () => undefined);
  lines.on('line', (line) => {
    const message = JSON.parse(line) as ToApp;
    if (message.type === 'quit') app.quit();
    else openLink(message.link);
  });

  /** As the system hands over a link of the app's own scheme. */
  function openLink(link: string): void {
    if (platform === 'darwin') app.emit('open-url', { preventDefault: () => undefined }, link);
    else app.emit('second-instance', {}, [process.execPath, link], process.cwd(), null);
  }

  app.on('browser-window-created', (_event, window) => {
    window.once('ready-to-show', () => tell({ type: 'drawn' }));
  });
  const relaunch = app.relaunch.bind(app);
  app.relaunch = (options) => {
    tell({ type: 'relaunches' });
    relaunch(options);
  };
  const openExternal = shell.openExternal.bind(shell);
  shell.openExternal = (address, options) =>
    openExternal(throughLoopback(address, run.loopbackPort), options);
}
