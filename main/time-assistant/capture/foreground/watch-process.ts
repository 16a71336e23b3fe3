import { ActiveWindow, type WindowInfo } from '@paymoapp/active-window';
import { readlinkSync } from 'node:fs';

import type { ForegroundWindow, WatchOrder } from './foreground-window';

/*
 * Runs as a process of its own, which tells the app of every window that comes to the front, and of
 * every new title. The native part ends its process where there is no display.
 */

/** Its own reports leave titles out: on macOS all that change, on Linux those of the first window. */
const LOOK_MS = 1000;
/** Right after the start the answer can be wrong. */
const PERMISSION_DELAY_MS = 3000;

const { parentPort } = process;
const appsWithIcon = new Set<string>();
let lastTold: string | null = null;

function look(): WindowInfo | null {
  try {
    return ActiveWindow.getActiveWindow();
  } catch {
    // Nothing is in front.
    return null;
  }
}

/** On Linux the path comes with the program's arguments, which can hold addresses and secrets. */
function programOf({ path, pid }: WindowInfo): string {
  if (process.platform !== 'linux') return path;
  try {
    return readlinkSync(`/proc/${pid}/exe`);
  } catch {
    return '';
  }
}

function reportOf(window: WindowInfo): ForegroundWindow {
  const { application, pid, title } = window;
  const icon = appsWithIcon.has(application) ? '' : window.icon;
  appsWithIcon.add(application);
  return { application, path: programOf(window), pid, title, icon };
}

function tell({ onlyNews }: { onlyNews: boolean }): void {
  const window = look();
  const told = window && `${window.application}\n${window.title}`;
  if (onlyNews && told === lastTold) return;
  lastTold = told;
  parentPort.postMessage(window && reportOf(window));
}

parentPort.on('message', ({ data }: { data: WatchOrder }) => {
  if (data === 'end') process.exit();
  // What was told before it asks may have come while nothing was recorded.
  appsWithIcon.clear();
  tell({ onlyNews: false });
});
ActiveWindow.initialize({ osxRunLoop: 'get' });
if (process.argv.includes('--ask-permission')) {
  parentPort.postMessage(ActiveWindow.requestPermissions());
} else {
  tell({ onlyNews: false });
  setInterval(() => tell({ onlyNews: true }), LOOK_MS);
  // macOS hides the titles of windows, and the package shows them only to a process that has asked.
  if (process.platform === 'darwin') {
    setTimeout(
      () => parentPort.postMessage(ActiveWindow.requestPermissions()),
      PERMISSION_DELAY_MS,
    );
  }
}
