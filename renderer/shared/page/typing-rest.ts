import { isEditablePasteTarget } from '@common/tabs/paste-target';
import { pause } from './pause';

/*
 * What appears by itself takes the keyboard from somebody who types on. It waits for a pause.
 */

const REST_MS = 1000;

let lastKeyAt = -Infinity;
/** The last press was a letter that went into a text. */
let isText = false;

/** Whether a press writes a sign where there is a text. */
export function isLetter({ key, isComposing, metaKey, ctrlKey, altKey }: KeyboardEvent): boolean {
  // A sign that is being composed has no key of its own yet.
  if (isComposing || key === 'Process' || key === 'Dead') return true;
  // Ctrl and Alt together are the AltGr of Windows.
  return key.length === 1 && !metaKey && (!ctrlKey || altKey);
}

let isComposing = false;

function noteKey(event: KeyboardEvent): void {
  // A field that went with a word under way told of no end.
  isComposing = event.isComposing;
  if (event.repeat) return;
  lastKeyAt = performance.now();
  const { target } = event;
  isText = isLetter(event) && target instanceof Node && isEditablePasteTarget(target);
}

// Rules that only ask here now and then are also read where there is no page.
if ('window' in globalThis) {
  // Ahead of the handlers that keep keys to themselves.
  window.addEventListener('keydown', noteKey, true);
  // Who goes on with the pointer has stopped typing, and may be asked about that press.
  window.addEventListener('pointerdown', () => (isText = false), true);
  window.addEventListener('compositionstart', () => (isComposing = true));
  window.addEventListener('compositionend', () => (isComposing = false));
}

const restsIn = (): number => lastKeyAt + REST_MS - performance.now();

export const isTyping = (): boolean => isText && restsIn() > 0;

/** At once, unless the last press in this page was a letter typed into a field, less than a second ago. */
export async function whenTypingRests(): Promise<void> {
  while (isTyping()) await pause(restsIn());
}

/** Once no key has been pressed in this page for a second. */
export async function whenKeysRest(): Promise<void> {
  while (restsIn() > 0) await pause(restsIn());
}

/** Before the focus moves by itself: that would cut a word which is being composed. */
export async function whenComposed(): Promise<void> {
  if (!isComposing) return;
  const isChosen = new Promise((resolve) =>
    window.addEventListener('compositionend', resolve, { once: true }),
  );
  await Promise.race([isChosen, whenTypingRests()]);
}
