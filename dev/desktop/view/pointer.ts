import type { KeyModifier, PointerInput } from '../electron/core/input';
import type { Connection } from '../server/connection';
import type { PointerPlace } from '../server/protocol';
import { part } from './element';
import { openPicker } from './field-picker';
import { inOrder } from './input-order';
import { openList } from './menus';
import { UnderPointer } from './under-pointer';
import { dragWindow } from './window-drag';
import type { WindowFrame } from './window-frame';

const buttons = ['left', 'middle', 'right', 'back', 'forward'] as const;
const DOUBLE_CLICK_MS = 500;

/** The app runs on Linux, where Ctrl does what ⌘ does on a Mac. */
const isMac = navigator.platform.startsWith('Mac');

export function modifiersOf(event: MouseEvent | KeyboardEvent): KeyModifier[] {
  const held: [boolean, KeyModifier][] = [
    [event.ctrlKey || (isMac && event.metaKey), 'control'],
    [event.shiftKey, 'shift'],
    [event.altKey, 'alt'],
    [event.metaKey && !isMac, 'meta'],
  ];
  return held.filter(([isHeld]) => isHeld).map(([, modifier]) => modifier);
}

type Point = { x: number; y: number };

const placeIn = ({ left, top }: DOMRect, { clientX, clientY }: MouseEvent): Point => ({
  x: clientX - left,
  y: clientY - top,
});

/** Passes what the mouse does over a window on to the app. */
export function attachPointer(
  connection: Connection,
  frame: WindowFrame,
  onPress: () => void,
): void {
  const controls = connection.plain();
  const screen = connection.group('screen');
  const { content } = frame;
  const under = new UnderPointer(connection, frame);
  let pending: { move: PointerInput; onScreen: Point } | undefined;
  /** Where the window lay when it was pressed: it may follow the pointer. */
  let pressedAt: DOMRect | undefined;
  let lastPress = { time: 0, x: 0, y: 0, count: 0 };

  const positionOf = (event: MouseEvent): Point =>
    placeIn(pressedAt ?? content.getBoundingClientRect(), event);

  /** Opens what the page's own field would open over it. */
  const openField = ({ choices = [], picker, field }: PointerPlace, x: number, y: number): void => {
    const page = frame.pageAt(x, y);
    if (!page || !field) return;
    const box = frame.placeOf(page, field);
    if (picker) {
      openPicker(picker, box, (value) => void connection.choose(page, value));
      return;
    }
    const entries = choices.map(({ label, disabled, selected }, index) => ({
      type: 'normal' as const,
      label,
      accelerator: null,
      enabled: !disabled,
      checked: selected,
      index,
    }));
    openList(entries, box, ({ index }) => void connection.choose(page, index));
  };

  /** One move a drawn frame is all that a page can show. */
  const sendMove = (): void => {
    if (!pending) return;
    const { move, onScreen } = pending;
    pending = undefined;
    void screen.setPointer({ x: Math.round(onScreen.x), y: Math.round(onScreen.y) });
    void controls.input(frame.snapshot.id, move).catch(() => undefined);
    under.look(move.x, move.y);
  };

  content.addEventListener('pointermove', (event) => {
    if (!pending) requestAnimationFrame(sendMove);
    pending = {
      move: {
        type: 'mouseMove',
        ...positionOf(event),
        button: event.buttons & 1 ? 'left' : event.buttons & 2 ? 'right' : undefined,
        modifiers: modifiersOf(event),
      },
      onScreen: placeIn(part('desktop').getBoundingClientRect(), event),
    };
  });

  content.addEventListener('pointerleave', (event) => {
    // What lay under the pointer would else look as if it still did.
    if (!event.buttons)
      void controls
        .input(frame.snapshot.id, { type: 'mouseMove', x: -1, y: -1 })
        .catch(() => undefined);
  });

  const countOf = ({ timeStamp: time }: PointerEvent, x: number, y: number): number => {
    const isRepeat =
      time - lastPress.time < DOUBLE_CLICK_MS && Math.hypot(x - lastPress.x, y - lastPress.y) < 5;
    lastPress = { time, x, y, count: isRepeat ? lastPress.count + 1 : 1 };
    return lastPress.count;
  };

  content.addEventListener('pointerdown', (event) => {
    pressedAt = content.getBoundingClientRect();
    const start = positionOf(event);
    const clickCount = countOf(event, start.x, start.y);
    const { id, maximized } = frame.snapshot;
    let isHeld = true;
    const send = (type: 'mouseDown' | 'mouseUp', at: { x: number; y: number }): Promise<void> => {
      const button = buttons[event.button] ?? 'left';
      return controls.input(id, { ...at, type, button, clickCount, modifiers: modifiersOf(event) });
    };
    content.setPointerCapture(event.pointerId);
    sendMove();
    onPress();
    /** Answers whether the page hears of it. */
    const press = async (): Promise<boolean> => {
      const place = await under.settled();
      if (event.button !== 0 || (!place.drags && !place.field)) {
        await send('mouseDown', start);
        return true;
      }
      // A press in a drag region belongs to the window, and the page never hears of it.
      void controls.gestureWindow(id, 'focus');
      if (place.field) openField(place, start.x, start.y);
      else if (clickCount === 2)
        void controls.gestureWindow(id, maximized ? 'unmaximize' : 'maximize');
      else if (isHeld) dragWindow(connection, event, frame);
      return false;
    };
    let pressed: Promise<boolean> | undefined;
    inOrder(() => (pressed = press()));
    const release = (end: PointerEvent): void => {
      isHeld = false;
      sendMove();
      const place = positionOf(end);
      // On a busy machine the press may still be on its way.
      inOrder(async () => (await pressed) && send('mouseUp', place));
    };
    content.addEventListener('pointerup', release, { once: true });
  });
  // Comes after the release, and also when the browser takes the pointer away.
  content.addEventListener('lostpointercapture', () => (pressedAt = undefined));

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
  // The browser's own menu, and its way back, which a mouse may have a key for.
  for (const name of ['contextmenu', 'mouseup'])
    content.addEventListener(name, (event) => event.preventDefault());
}
