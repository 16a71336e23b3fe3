import '@main/index';
import { DEFAULT_SHORTCUTS } from '@common/settings/shortcuts';
import { localPagePreferences } from '@main/shared/windows/local-page';
import { app, BrowserWindow, globalShortcut } from 'electron';
import { setTimeout as wait } from 'node:timers/promises';

/*
 * The app, which opens its quick windows by their shortcuts, and an empty window in turns. It writes how
 * long each took from the shortcut until a field could be typed in.
 */

const ROUNDS = 9;
/** Nearly: a letter, since the first text of a page costs a font, and a field to type in. */
const EMPTY_PAGE =
  'data:text/html,<!doctype html><title>Empty</title><p>.<input id="field"><script>field.focus()</script>';

const shortcuts = new Map<string, () => void>();
const { register } = globalShortcut;
globalShortcut.register = (keys, press) => {
  shortcuts.set(keys, press);
  return register(keys, press);
};

function openEmpty(): void {
  const window = new BrowserWindow({
    width: 780,
    height: 700,
    frame: false,
    show: false,
    webPreferences: localPagePreferences(),
  });
  window.once('ready-to-show', () => window.show());
  void window.loadURL(EMPTY_PAGE);
}

/** The pages note it themselves. */
const READY = `new Promise((resolve) => {
  const look = () => {
    const [ready] = performance.getEntriesByName('ready for typing');
    if (ready) resolve(performance.timeOrigin + ready.startTime);
    else setTimeout(look, 10);
  };
  look();
})`;

const windowAt = (address: string): BrowserWindow | undefined =>
  BrowserWindow.getAllWindows().find(({ webContents }) => webContents.getURL().includes(address));

async function untilFound<Value>(find: () => Value | undefined): Promise<Value> {
  for (;;) {
    const value = find();
    if (value !== undefined) return value;
    await wait(5);
  }
}

async function timeToTyping(open: () => void, address: string): Promise<number> {
  const start = Date.now();
  open();
  const window = await untilFound(() => windowAt(address));
  // Without a screen a page takes keys before anybody sees it.
  if (!window.isVisible()) await new Promise<void>((resolve) => window.once('show', resolve));
  const shown = Date.now();
  const ready: number = await window.webContents.executeJavaScript(READY);
  window.destroy();
  return Math.max(shown, ready) - start;
}

const WINDOWS = {
  logTime: [DEFAULT_SHORTCUTS.QUICK_LOG_TIME, '/quick-log-time-window/'],
  addTask: [DEFAULT_SHORTCUTS.QUICK_ADD_TASK, '/quick-add-task-window/'],
} as const;

type Name = keyof typeof WINDOWS;

type Times = Record<Name | 'empty' | 'withoutSpare', number[]>;

async function measure(names: Name[]): Promise<Times> {
  const press = (keys: string) => () => shortcuts.get(keys)?.();
  const times: Times = { empty: [], withoutSpare: [], logTime: [], addTask: [] };
  await untilFound(() => shortcuts.get(DEFAULT_SHORTCUTS.QUICK_ADD_TASK));
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const name of names) {
      const [keys, address] = WINDOWS[name];
      // The state that people find it in.
      const { webContents: spare } = await untilFound(() => windowAt('/spare-window/'));
      while (spare.isLoading()) await wait(50);
      await wait(500);
      times[name].push(await timeToTyping(press(keys), address));
      times.withoutSpare.push(await timeToTyping(press(keys), address));
      times.empty.push(await timeToTyping(openEmpty, 'data:text/html'));
    }
  }
  return times;
}

void app.whenReady().then(async () => {
  const names = (Object.keys(WINDOWS) as Name[]).filter((name) => process.argv.includes(name));
  console.log(`times:${JSON.stringify(await measure(names))}`);
  app.exit();
});
