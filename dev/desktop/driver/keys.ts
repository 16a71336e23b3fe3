import type { KeyInput, KeyModifier } from '../electron/core/input';
import { codeOf } from '../electron/core/key-numbers';

const modifiers: Record<string, KeyModifier> = {
  Control: 'control',
  Shift: 'shift',
  Alt: 'alt',
  Meta: 'meta',
};

const modifierCodes: Record<KeyModifier, { key: string; code: string }> = {
  control: { key: 'Control', code: 'ControlLeft' },
  shift: { key: 'Shift', code: 'ShiftLeft' },
  alt: { key: 'Alt', code: 'AltLeft' },
  meta: { key: 'Meta', code: 'MetaLeft' },
};

function textOf(key: string, held: KeyModifier[]): string | undefined {
  if (held.some((modifier) => modifier !== 'shift')) return undefined;
  if (key === 'Enter') return '\r';
  return key.length === 1 ? key : undefined;
}

/** The key events of a press such as "Control+Shift+K", "Escape" or "a", in their order. */
export function keyPresses(press: string): KeyInput[] {
  const parts = press.replace(/\+\+$/, '+Plus').split('+');
  const last = parts.pop() ?? '';
  const held = parts.map((part) => {
    const modifier = modifiers[part];
    if (!modifier) throw new Error(`"${part}" in "${press}" is no modifier key`);
    return modifier;
  });
  const named = { Plus: '+', Space: ' ' }[last] ?? last;
  const key = held.includes('shift') && named.length === 1 ? named.toUpperCase() : named;
  const pressed = { key, code: codeOf(named), modifiers: held };
  return [
    ...held.map((modifier, index) => ({
      type: 'keyDown' as const,
      ...modifierCodes[modifier],
      modifiers: held.slice(0, index + 1),
    })),
    { type: 'keyDown', ...pressed, text: textOf(key, held) },
    { type: 'keyUp', ...pressed },
    ...held
      .map((modifier, index) => ({
        type: 'keyUp' as const,
        ...modifierCodes[modifier],
        modifiers: held.slice(0, index),
      }))
      .reverse(),
  ];
}
