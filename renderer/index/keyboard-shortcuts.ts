import { commandLetter } from '@common/keys/command-letter';

export type TimerShortcut =
  | 'toggle-timer'
  | 'delete'
  | 'select-all'
  | 'log-time'
  | 'add-timer'
  | 'import-tasks'
  | 'search'
  | 'previous'
  | 'next'
  | 'toggle-compact'
  | 'developer-tools'
  | 'quit'
  | 'hide';

interface Shortcut {
  name: TimerShortcut;
  keys: readonly string[];
  /** Works while a dialog is open, too. */
  always?: boolean;
  /** Works while somebody types, too. */
  whileTyping?: boolean;
  /** Presses a focused button, box or link instead. */
  pressesControls?: boolean;
}

const withCommand = (keys: string): string[] => [`ctrl+${keys}`, `command+${keys}`];

const SHORTCUTS: readonly Shortcut[] = [
  { name: 'toggle-timer', keys: ['space'], pressesControls: true },
  { name: 'delete', keys: ['backspace', 'del'] },
  { name: 'select-all', keys: withCommand('a') },
  { name: 'log-time', keys: withCommand('s') },
  { name: 'add-timer', keys: withCommand('n') },
  { name: 'import-tasks', keys: withCommand('i') },
  { name: 'search', keys: withCommand('f'), whileTyping: true },
  { name: 'previous', keys: ['up'] },
  { name: 'next', keys: ['down'] },
  { name: 'toggle-compact', keys: withCommand('shift+m') },
  { name: 'developer-tools', keys: ['shift+esc'], always: true },
  { name: 'quit', keys: ['command+q'], always: true },
  { name: 'hide', keys: ['command+w'], always: true },
];

const KEY_NAMES: Readonly<Record<string, string>> = {
  ' ': 'space',
  delete: 'del',
  arrowup: 'up',
  arrowdown: 'down',
  arrowleft: 'left',
  arrowright: 'right',
  escape: 'esc',
};

type Press = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'shiftKey' | 'altKey'>;

function combinationOf(press: Press): string {
  const { key, ctrlKey, metaKey, shiftKey, altKey } = press;
  const name = commandLetter(press) || key.toLowerCase();
  const modifiers = { ctrl: ctrlKey, command: metaKey, shift: shiftKey, alt: altKey };
  const held = Object.entries(modifiers).flatMap(([modifier, isHeld]) => (isHeld ? modifier : []));
  return [...held, KEY_NAMES[name] ?? name].join('+');
}

/** Where the keys go. */
interface Focus {
  isTyping: boolean;
  isOnControl: boolean;
  isDialogOpen: boolean;
}

/** What a key press of the Timer window means there, if anything. */
export function shortcutFor(
  press: Press,
  { isTyping, isOnControl, isDialogOpen }: Focus,
): TimerShortcut | undefined {
  const combination = combinationOf(press);
  const shortcut = SHORTCUTS.find(
    ({ keys, whileTyping, pressesControls }) =>
      keys.includes(combination) && (whileTyping || !isTyping) && !(pressesControls && isOnControl),
  );
  return shortcut && (shortcut.always || !isDialogOpen) ? shortcut.name : undefined;
}
