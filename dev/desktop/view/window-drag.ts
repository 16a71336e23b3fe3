import type { Rectangle } from '../electron/core/window-controls';
import type { Connection } from '../server/connection';
import { part } from './element';
import type { Edge, WindowFrame } from './window-frame';

/** Follows the pointer until it is let go. */
function follow(
  start: PointerEvent,
  move: (dx: number, dy: number) => void,
  end: () => void,
): void {
  const stop = new AbortController();
  const { signal } = stop;
  addEventListener(
    'pointermove',
    (event) => move(event.clientX - start.clientX, event.clientY - start.clientY),
    { signal },
  );
  for (const name of ['pointerup', 'pointercancel'] as const) {
    addEventListener(
      name,
      () => {
        stop.abort();
        end();
      },
      { signal },
    );
  }
}

/** Far enough that a shaky click on a maximised window's bar doesn't restore it. */
const RESTORE_DISTANCE = 8;

/** What must stay in sight of a window, so that it can be dragged back. */
const HOLD = { width: 120, height: 40 };

function reachable({ x, y }: { x: number; y: number }, width: number): { x: number; y: number } {
  const desktop = part('desktop');
  return {
    x: Math.round(Math.max(HOLD.width - width, Math.min(x, desktop.offsetWidth - HOLD.width))),
    y: Math.round(Math.max(0, Math.min(y, desktop.offsetHeight - HOLD.height))),
  };
}

export function dragWindow(connection: Connection, start: PointerEvent, frame: WindowFrame): void {
  const controls = connection.plain();
  const { id, maximized, bounds } = frame.snapshot;
  let from = { x: bounds.x, y: bounds.y };
  let restored = !maximized;
  let moved = false;
  let target = from;
  follow(
    start,
    (dx, dy) => {
      if (!restored) {
        if (Math.hypot(dx, dy) < RESTORE_DISTANCE) return;
        restored = true;
        void controls.gestureWindow(id, 'unmaximize').then(async () => {
          const window = (await controls.listWindows()).find((other) => other.id === id);
          if (!window) return;
          // The pointer keeps its share of the narrower bar.
          const share = (start.clientX - bounds.x) / bounds.width;
          from = { x: start.clientX - share * window.bounds.width, y: bounds.y };
        });
        return;
      }
      moved = true;
      target = reachable({ x: from.x + dx, y: from.y + dy }, frame.snapshot.bounds.width);
      frame.placeAt({ ...frame.snapshot.bounds, ...target });
    },
    () => {
      if (moved) void controls.moveWindow(id, target.x, target.y);
    },
  );
}

function stretched(bounds: Rectangle, edge: Edge, dx: number, dy: number): Rectangle {
  const { x, y, width, height } = bounds;
  const west = edge.includes('w');
  const north = edge.includes('n');
  return {
    x: west ? x + dx : x,
    y: north ? y + dy : y,
    width: edge.includes('e') ? width + dx : west ? width - dx : width,
    height: edge.includes('s') ? height + dy : north ? height - dy : height,
  };
}

export function resizeWindow(
  connection: Connection,
  start: PointerEvent,
  frame: WindowFrame,
  edge: Edge,
): void {
  start.stopPropagation();
  const controls = connection.plain();
  const { id, bounds } = frame.snapshot;
  let wanted = bounds;
  let busy: Promise<void> | undefined;

  const apply = async (): Promise<void> => {
    let sent;
    while (sent !== wanted) {
      sent = wanted;
      await controls.resizeWindow(id, sent.width, sent.height);
      const window = (await controls.listWindows()).find((other) => other.id === id);
      if (!window) return;
      // The window may refuse to get that small; its far edge stays where it was all the same.
      const x = edge.includes('w') ? bounds.x + bounds.width - window.bounds.width : bounds.x;
      const y = edge.includes('n') ? bounds.y + bounds.height - window.bounds.height : bounds.y;
      if (x !== window.bounds.x || y !== window.bounds.y) await controls.moveWindow(id, x, y);
    }
  };
  follow(
    start,
    (dx, dy) => {
      wanted = stretched(bounds, edge, Math.round(dx), Math.round(dy));
      busy ??= apply().finally(() => (busy = undefined));
    },
    () => undefined,
  );
}
