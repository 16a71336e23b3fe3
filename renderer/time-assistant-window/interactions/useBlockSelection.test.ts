import { makeDay } from '@dev/profile/activity/made-day';
import { expect, it } from 'vitest';
import { effectScope, nextTick, shallowRef } from 'vue';
import { useBlockSelection } from './useBlockSelection';

function open() {
  const { workBlocks } = makeDay('2027-01-05', 'a', { sessions: 10, blocks: 5 });
  const numbered = workBlocks.map((block, place) => ({ ...block, id: `${place + 1}` }));
  const blocks = shallowRef(numbered);
  const selection = effectScope(true).run(() => useBlockSelection(() => blocks.value));
  if (!selection) throw new Error('No scope');
  const selected = () => selection.selectedBlocks.value.map(({ id }) => id).join('');
  return { blocks, selection, selected };
}

const key = (type: string, init: KeyboardEventInit, target: EventTarget = window) =>
  target.dispatchEvent(new KeyboardEvent(type, { bubbles: true, ...init }));

it('always selects neighbours', () => {
  const { selection, selected } = open();
  const steps = ['1', '4', '4', '2', '5', '9', '5', '2'].map((id) => {
    selection.select(id);
    return selected();
  });
  expect(steps).toEqual(['1', '1234', '123', '2', '2345', '2345', '234', '34']);
});

it('drops the selection with Escape, a press elsewhere, and its day', async () => {
  const { blocks, selection, selected } = open();
  selection.select('1');
  window.dispatchEvent(new PointerEvent('pointerdown', { button: 0, shiftKey: true }));
  expect(selected()).toBe('1');
  window.dispatchEvent(new PointerEvent('pointerdown', { button: 0 }));
  expect(selected()).toBe('');

  selection.select('2');
  const dialog = document.body.appendChild(document.createElement('div'));
  dialog.className = 'modal-overlay';
  key('keydown', { key: 'Escape' });
  expect(selected()).toBe('2');
  dialog.remove();
  key('keydown', { key: 'Escape' });
  expect(selected()).toBe('');

  selection.select('3');
  const before = blocks.value;
  blocks.value = [];
  await nextTick();
  blocks.value = before;
  expect(selected()).toBe('');
});

it('knows which keys are held, but not from somebody who writes', () => {
  const { selection } = open();
  const modes = () => [selection.isSplitting.value, selection.isMerging.value];
  key('keydown', { key: 'Shift', shiftKey: true });
  expect(modes()).toEqual([false, true]);
  key('keydown', { key: 'Control', shiftKey: true, ctrlKey: true });
  expect(modes()).toEqual([true, false]);
  window.dispatchEvent(new Event('blur'));
  expect(modes()).toEqual([false, false]);

  const field = document.body.appendChild(document.createElement('textarea'));
  key('keydown', { key: 'Shift', shiftKey: true }, field);
  expect(modes()).toEqual([false, false]);
  field.remove();
});
