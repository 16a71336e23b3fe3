import type { KeyModifier, PointerInput } from '../electron/core/input';
import type { Connection } from '../server/connection';
import type { PointerPlace } from '../server/protocol';
import { openMenu } from './menus';
import { dragWindow } from './window-drag';
import type { WindowFrame } from './window-frame';

const buttons = ['left', 'middle', 'right'] as const;
const DOUBLE_CLICK_MS = 500;

export function modifiersOf(event: MouseEvent | KeyboardEvent): KeyModifier[] {
  const held: [boolean, KeyModifier][] = [
    [event.ctrlKey, 'control'],
    [event.shiftKey, 'shift'],
    [event.altKey, 'alt'],
    [event.metaKey, 'meta'],
  ];
  return held.filter(([isHeld]) => isHeld).map(([, modifier]) => modifier);
}

/** Passes what the mouse does over a window on to the app. */
export function attachPointer(
  connection: Connection,
  frame: WindowFrame,
  onPress: () => void,
): void {
  const controls = connection.plain();
  const screen = connection.group('screen');
  const { content } = frame;
  let pending: PointerInput | undefined;
  let probing = false;
  let place: PointerPlace = { cursor: 'default', drags: false, title: '' };
  let lastPress = { time: 0, x: 0, y: 0, count: 0 };

  const positionOf = (event: MouseEvent): { x: number; y: number } => {
    const box = content.getBoundingClientRect();
    return { x: event.clientX - box.left, y: event.clientY - box.top };
  };

  const probe = async (x: number, y: number): Promise<void> => {
    const page = frame.pageAt(x, y);
    if (page) place = await connection.probe(page);
    content.style.cursor = place.cursor;
    content.title = place.title;
  };

  const openList = (
    choices: NonNullable<PointerPlace['choices']>,
    at: { x: number; y: number },
    event: PointerEvent,
  ): void => {
    const page = frame.pageAt(at.x, at.y);
    if (!page) return;
    const entries = choices.map(({ label, disabled, selected }, index) => ({
      type: 'normal' as const,
      label,
      accelerator: null,
      enabled: !disabled,
      checked: selected,
      index,
    }));
    openMenu(entries, { x: event.clientX, y: event.clientY }, ({ index }) => {
      void connection.choose(page, index);
    });
  };

  /** One move a drawn frame is all that a page can show. */
  const sendMove = (): void => {
    if (!pending) return;
    const move = pending;
    pending = undefined;
    const { x, y } = frame.snapshot.bounds;
    void screen.setPointer({ x: Math.round(x + move.x), y: Math.round(y + move.y) });
    void controls.input(frame.snapshot.id, move).catch(() => undefined);
    if (probing) return;
    probing = true;
    void probe(move.x, move.y)
      .catch(() => undefined)
      .finally(() => (probing = false));
  };

  content.addEventListener('pointermove', (event) => {
    if (!pending) requestAnimationFrame(sendMove);
    pending = { type: 'mouseMove', ...positionOf(event), modifiers: modifiersOf(event) };
    const pressed = event.buttons & 1 ? 'left' : event.buttons & 2 ? 'right' : undefined;
    if (pressed) pending.button = pressed;
  });

  content.addEventListener('pointerdown', (event) => {
    const { x, y } = positionOf(event);
    const isRepeat =
      event.timeStamp - lastPress.time < DOUBLE_CLICK_MS &&
      Math.hypot(x - lastPress.x, y - lastPress.y) < 5;
    const count = isRepeat ? lastPress.count + 1 : 1;
    lastPress = { time: event.timeStamp, x, y, count };
    sendMove();
    onPress();

    // A press in a drag region belongs to the window, and the page never hears of it.
    if (place.drags && event.button === 0) {
      const { id, maximized } = frame.snapshot;
      void controls.gestureWindow(id, 'focus');
      if (count === 2) void controls.gestureWindow(id, maximized ? 'unmaximize' : 'maximize');
      else dragWindow(connection, event, frame);
      return;
    }
    if (place.choices && event.button === 0) {
      void controls.gestureWindow(frame.snapshot.id, 'focus');
      openList(place.choices, { x, y }, event);
      return;
    }
    content.setPointerCapture(event.pointerId);
    const press = { x, y, button: buttons[event.button] ?? 'left', clickCount: count };
    const send = (type: 'mouseDown' | 'mouseUp', at: { x: number; y: number }): void =>
      void controls
        .input(frame.snapshot.id, { ...press, ...at, type, modifiers: modifiersOf(event) })
        .catch(() => undefined);
    send('mouseDown', { x, y });
    content.addEventListener(
      'pointerup',
      (end) => {
        sendMove();
        send('mouseUp', positionOf(end));
      },
      { once: true },
    );
  });

  content.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? 40 : 1;
      void controls
        .input(frame.snapshot.id, {
          type: 'wheel',
          ...positionOf(event),
          deltaX: event.deltaX * unit,
          deltaY: event.deltaY * unit,
          modifiers: modifiersOf(event),
        })
        .catch(() => undefined);
    },
    { passive: false },
  );
  content.addEventListener('contextmenu', (event) => event.preventDefault());
}
