import { expect, it } from 'vitest';
import { readSections } from './dropdown-options';
import { createTypeAhead } from './type-ahead';

const ENTRIES = ['New', 'Next week', 'Open', { name: 'Never', off: true }, 'Old notes', 'Other'];
const KEYS = { value: '', label: 'name', disabled: 'off', group: 'group', groupOptions: '' };
const DANISH = ['Æble', 'Ærø'];
const options = readSections([...ENTRIES, ...DANISH], KEYS).flatMap((section) => section.options);
const NO_MODIFIERS = { ctrlKey: false, metaKey: false, altKey: false };

it.each([
  ['o', 'Open'],
  ['ol', 'Old notes'],
  ['oo', 'Old notes'],
  ['oooo', 'Open'],
  ['o…n', 'New'],
  ['next w', 'Next week'],
  ['nev', 'Next week'],
  ['x', 'New'],
  ['ææ', 'Ærø'],
  [' ', undefined],
])('finds by "%s" %s', (keys, label) => {
  const find = createTypeAhead();
  let highlighted: number | undefined = 0;
  let timeStamp = 0;
  for (const key of keys) {
    timeStamp += key === '…' ? 1500 : 100;
    if (key !== '…')
      highlighted = find(options, highlighted ?? -1, { key, timeStamp, ...NO_MODIFIERS });
  }
  expect(options[highlighted ?? -1]?.label).toBe(label);
});
