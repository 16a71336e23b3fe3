import type { KeyInput, TextInput } from '../electron/core/input';
import type { Connection } from '../server/connection';
import { sharedClipboard } from './clipboard';
import { part } from './element';
import { inOrder } from './input-order';
import { modifiersOf } from './pointer';

function textOf(event: KeyboardEvent): string | undefined {
  if (event.ctrlKey || event.metaKey) return undefined;
  if (event.key === 'Enter') return '\r';
  return event.key.length === 1 ? event.key : undefined;
}

function strokeOf(event: KeyboardEvent) {
  const held = modifiersOf(event);
  return {
    key: event.key,
    code: event.code,
    control: held.includes('control'),
    alt: held.includes('alt'),
    altGraph: event.getModifierState('AltGraph'),
    shift: held.includes('shift'),
    meta: held.includes('meta'),
  };
}

const isLetter = ({ key, modifiers = [] }: KeyInput): boolean =>
  key.length === 1 && key !== ' ' && modifiers.every((held) => held === 'shift');

const isPaste = (event: KeyboardEvent): boolean =>
  (event.ctrlKey || event.metaKey) && event.code === 'KeyV';

/**
 * Passes the keyboard on to the focused window. A hidden text area holds the focus: it receives
 * what input methods compose, and the texts that the person pastes from elsewhere.
 */
export function attachKeyboard(
  connection: Connection,
  focusedWindow: () => number | undefined,
): void {
  const keys = part<HTMLTextAreaElement>('keys');
  const controls = connection.plain();
  const clipboard = sharedClipboard(connection);
  const shortcuts = connection.group('shortcuts');
  const send = (input: KeyInput | TextInput): void =>
    inOrder(async () => {
      if (focusedWindow() === undefined) return;
      // The app may have given the keyboard to another window, which isn't known here yet.
      const taken = controls.input(null, input).catch(() => undefined);
      // Writing moves the keyboard nowhere, so it needn't wait for answers from far away.
      if (input.type === 'insertText' || !isLetter(input)) await taken;
    });
  const inputOf = (event: KeyboardEvent, type: KeyInput['type']): KeyInput => ({
    type,
    key: event.key,
    code: event.code,
    text: type === 'keyDown' ? textOf(event) : undefined,
    isAutoRepeat: event.repeat,
    modifiers: modifiersOf(event),
  });

  keys.addEventListener('keydown', (event) => {
    if (event.isComposing || event.key === 'Process' || event.key === 'Dead') return;
    // The browser's own paste event follows, with the text.
    if (isPaste(event)) return;
    event.preventDefault();
    if (focusedWindow() === undefined) inOrder(() => shortcuts.pressKeys(strokeOf(event)));
    else send(inputOf(event, 'keyDown'));
  });
  keys.addEventListener('keyup', (event) => {
    if (event.isComposing || isPaste(event)) return;
    send(inputOf(event, 'keyUp'));
  });
  keys.addEventListener('paste', (event) => {
    event.preventDefault();
    // The app's clipboard must have it before the key asks for it.
    clipboard.paste(event.clipboardData?.getData('text/plain') ?? '');
    const key = { key: 'v', code: 'KeyV', modifiers: ['control' as const] };
    send({ type: 'keyDown', ...key });
    send({ type: 'keyUp', ...key });
  });
  // Text that no key wrote: from an input method, a table of signs or dictation.
  const passOn = (): void => {
    if (keys.value) send({ type: 'insertText', text: keys.value });
    keys.value = '';
  };
  keys.addEventListener('compositionend', passOn);
  keys.addEventListener('input', (event) => {
    if (!(event as InputEvent).isComposing) passOn();
  });

  const takeFocus = (): void => {
    const { activeElement } = document;
    if (!activeElement || activeElement === document.body) keys.focus({ preventScroll: true });
  };
  // A press would take the focus away, and with it the keys after it. Only dialogs have fields of
  // their own, and only notices texts to mark.
  addEventListener('mousedown', (event) => {
    const isOwn = event.target instanceof Element && event.target.closest('dialog, .notice');
    if (!isOwn) event.preventDefault();
  });
  addEventListener('pointerup', () => setTimeout(takeFocus));
  addEventListener('focus', takeFocus);
  takeFocus();
}
