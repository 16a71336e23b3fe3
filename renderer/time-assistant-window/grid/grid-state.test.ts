import { beforeEach, expect, it, vi } from 'vitest';
import { useGridSelection } from './useGridSelection';

const plain = { shiftKey: false, metaKey: false, ctrlKey: false };
const withShift = { ...plain, shiftKey: true };
const withCtrl = { ...plain, ctrlKey: true };
const ids = ['a', 'b', 'c', 'd'];

beforeEach(() => {
  localStorage.clear();
  vi.resetModules();
});

it('selects rows as every list does', () => {
  const selection = useGridSelection();
  const selected = () => selection.selectedIds.value.join('');
  selection.handleClick('c', withShift, ids);
  expect(selected()).toBe('c');
  selection.handleClick('a', withShift, ids);
  expect(selected()).toBe('cab');
  selection.handleClick('a', withCtrl, ids);
  expect(selected()).toBe('cb');
  selection.handleClick('d', plain, ids);
  expect(selected()).toBe('d');

  // The row that a range would begin at has left the view.
  selection.pruneTo(['a', 'b']);
  selection.handleClick('b', withShift, ids);
  expect(selected()).toBe('b');

  // Something was done to that row, and others were selected meanwhile.
  selection.handleClick('d', withCtrl, ids);
  selection.deselect(['b']);
  expect(selected()).toBe('d');
  selection.deselect(['d']);
  selection.handleClick('a', withShift, ids);
  expect(selected()).toBe('a');
});

it.each([
  ['{"time": 500, "app": 10, "project": "wide"}', '160px 80px 80px minmax(0, 1fr) 200px'],
  ['{', '100px 80px 120px minmax(0, 1fr) 200px'],
])('reads the widths %s within their limits', async (stored, expected) => {
  localStorage.setItem('timeAssistant.gridColumns', stored);
  const { useGridColumns } = await import('./useGridColumns');
  expect(useGridColumns().gridTemplate.value).toContain(expected);
});
