import { ActiveWindow, type WindowInfo } from '@paymoapp/active-window';
import { readlinkSync } from 'node:fs';

import type { ForegroundWindow, WatchOrder } from './foreground-window';

/*
 * Runs as a process of its own, which tells the app of every window that comes to the front, and of
 * every new title. The native part ends its process where there is no display.
 */

const { parentPort } = process;
const appsWithIcon = new Set<string>();

/** On Linux the path comes with the program's arguments, which can hold addresses and secrets. */
function programOf({ path, pid }: WindowInfo): string {
  if (process.platform !== 'linux') return path;
  try {
    return readlinkSync(`/proc/${pid}/exe`);
  } catch {
    return '';
  }
}

function tell(window: WindowInfo | null): void {
  if (!window) return parentPort.postMessage(null);
  const { application, pid, title, icon } = window;
  const isFirst = !appsWithIcon.has(application);
  appsWithIcon.add(application);
  const report: ForegroundWindow = {
    application,
    path: programOf(window),
    pid,
    title,
    icon: isFirst ? icon : '',
  };
  parentPort.postMessage(report);
}

function tellCurrent(): void {
  try {
    tell(ActiveWindow.getActiveWindow());
  } catch {
    // Nothing is in front.
    tell(null);
  }
}

parentPort.on('message', ({ data }: { data: WatchOrder }) => {
  if (data === 'end') process.exit();
  tellCurrent();
});
ActiveWindow.initialize({ osxRunLoop: 'all' });
if (process.argv.includes('--ask-permission')) {
  parentPort.postMessage(ActiveWindow.requestPermissions());
} else {
  ActiveWindow.subscribe(tell);
  tellCurrent();
}
