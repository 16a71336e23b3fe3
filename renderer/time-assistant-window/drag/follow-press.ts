import { CONTROL } from '@shared/kit/dialogs/dialog-focus';

interface PressFollower {
  /** At most once a frame, and once more at the release. In pixels of the window. */
  move(clientY: number): void;
  release(): void;
  /** Escape was pressed while the button is held, or it was let go where this page couldn't see it. */
  cancel(isHeld: boolean): void;
}

/**
 * Keeps a press from selecting text. As after any other press, the focus is on what was pressed, if anywhere:
 * a dialog that opens gives it back there, not to another time of day.
 */
export function claimPress(press: MouseEvent): void {
  press.preventDefault();
  const { target } = press;
  const pressed = target instanceof Element ? target.closest<HTMLElement>(CONTROL) : null;
  // What has a ring around it is scrolled into view.
  if (pressed) pressed.focus({ preventScroll: true, focusVisible: false });
  else if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

/** Follows a press of the mouse until it ends. Gives the function that lets go of it without a word. */
export function followPress(press: MouseEvent, follower: PressFollower): () => void {
  const listeners = new AbortController();
  const options = { signal: listeners.signal, capture: true };
  let { clientY } = press;
  let frame = 0;

  function move(): void {
    cancelAnimationFrame(frame);
    frame = 0;
    follower.move(clientY);
  }

  function moveSoon(): void {
    frame ||= requestAnimationFrame(move);
  }

  function letGo(): void {
    cancelAnimationFrame(frame);
    listeners.abort();
  }

  function cancel(isHeld: boolean): void {
    letGo();
    follower.cancel(isHeld);
  }

  function onMouseMove(event: MouseEvent): void {
    if (!(event.buttons & 1)) return cancel(false);
    clientY = event.clientY;
    moveSoon();
  }

  function onMouseUp(event: MouseEvent): void {
    if (event.button !== 0) return;
    clientY = event.clientY;
    move();
    letGo();
    follower.release();
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key !== 'Escape') return;
    // It is about the drag, not about anything else on the page.
    event.preventDefault();
    event.stopImmediatePropagation();
    cancel(true);
  }

  window.addEventListener('mousemove', onMouseMove, options);
  window.addEventListener('mouseup', onMouseUp, options);
  window.addEventListener('keydown', onKeyDown, options);
  // What is under the pointer moves as well when the wheel turns.
  window.addEventListener('scroll', moveSoon, options);
  return letGo;
}

/** The release of a drag makes a click, which would open the card under it. */
export function swallowClick(): void {
  const listeners = new AbortController();
  const { signal } = listeners;
  window.addEventListener('click', (click) => click.stopImmediatePropagation(), {
    signal,
    capture: true,
  });
  // A click comes at once or, when the pointer left the page, never.
  setTimeout(() => listeners.abort());
}
