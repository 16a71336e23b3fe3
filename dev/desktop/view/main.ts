import type { DesktopChange } from '../controls';
import { Connection } from '../server/connection';
import { showDialogs } from './dialogs';
import { element, part } from './element';
import { attachFileDrop } from './file-drop';
import { fitDisplay } from './fit-display';
import { attachKeyboard } from './keyboard';
import { showContextMenu } from './menus';
import { showNotifications, showOpened, showTools } from './notices';
import { attachPointer } from './pointer';
import { showTaskBar } from './task-bar';
import { dragWindow, resizeWindow } from './window-drag';
import { WindowFrame } from './window-frame';

const address = new URL('.', location.href);
address.protocol = 'ws:';
const connection = await Connection.open(new WebSocket(address));
const controls = connection.plain();
const desktop = part('desktop');
const frames = new Map<number, WindowFrame>();
let pointer = { x: 0, y: 0 };
/** A pressed window has the keyboard at once, before the app reports its focus. */
let focusedId: number | undefined;

addEventListener('pointermove', (event) => (pointer = { x: event.clientX, y: event.clientY }), {
  capture: true,
});

async function showWindows(): Promise<void> {
  const windows = await controls.listWindows();
  focusedId = windows.find((window) => window.focused)?.id;
  for (const [id, frame] of frames) {
    if (windows.some((window) => window.id === id)) continue;
    frame.end();
    frames.delete(id);
  }
  windows.forEach((window, level) => {
    let frame = frames.get(window.id);
    if (frame) {
      frame.update(window);
    } else {
      frame = new WindowFrame(connection, window, {
        startMove: (event, moved) => dragWindow(connection, event, moved),
        startResize: (event, resized, edge) => resizeWindow(connection, event, resized, edge),
      });
      frames.set(window.id, frame);
      attachPointer(connection, frame, () => (focusedId = window.id));
      attachFileDrop(connection, frame);
      desktop.append(frame.root);
    }
    frame.root.style.zIndex = String(level + 1);
  });
  await showTaskBar(connection, windows);
}

/** Runs once more when it is asked for while it runs, however often that was. */
function steady(show: () => Promise<void>): () => void {
  let running = false;
  let again = false;
  const run = async (): Promise<void> => {
    again = true;
    if (running) return;
    running = true;
    while (again) {
      again = false;
      await show().catch((error: unknown) => console.error(error));
    }
    running = false;
  };
  return () => void run();
}

const refreshWindows = steady(showWindows);
const refreshDialogs = steady(() => showDialogs(connection));
const refreshNotifications = steady(() => showNotifications(connection));
const refreshPopup = steady(() =>
  showContextMenu(connection, pointer, (id) => frames.get(id)?.snapshot.bounds),
);
const refreshDisplay = steady(() => fitDisplay(connection));

function show(change: DesktopChange): void {
  switch (change.topic) {
    case 'dialog':
      return refreshDialogs();
    case 'notification':
      return refreshNotifications();
    case 'popup':
      return refreshPopup();
    case 'shell':
      return showOpened(change);
    case 'devtools':
      return void showTools(connection, change);
    case 'clipboard':
    case 'menu':
    case 'page-error':
      return;
    default:
      return refreshWindows();
  }
}

connection.observe(show);
// The app's key for closing a tab closes the view's own tab in many browsers.
const askBeforeLeaving = (event: BeforeUnloadEvent): void => event.preventDefault();
addEventListener('beforeunload', askBeforeLeaving);

const RETURN_PAUSE_MS = 500;

/** An app that starts again comes back under the same address. */
async function awaitReturn(): Promise<void> {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, RETURN_PAUSE_MS));
    const answer = await fetch(location.href).catch(() => undefined);
    if (answer?.ok) return location.reload();
  }
}

connection.onClose(() => {
  removeEventListener('beforeunload', askBeforeLeaving);
  for (const frame of frames.values()) frame.end();
  part('task-bar').replaceChildren();
  part('notices').replaceChildren();
  const text = "The app has quit or can't be reached. It shows here again once it is back.";
  desktop.append(element('p', { className: 'ended', text }));
  void awaitReturn();
});
attachKeyboard(connection, () => focusedId);

const colours = matchMedia('(prefers-color-scheme: dark)');
const showColours = (): void => void connection.group('appearance').setSystemDark(colours.matches);
colours.addEventListener('change', showColours);
showColours();

addEventListener('resize', refreshDisplay);
// The app may have been shown on another screen meanwhile.
addEventListener('focus', refreshDisplay);
await fitDisplay(connection);
refreshWindows();
refreshDialogs();
refreshNotifications();
