import { expect, it } from 'vitest';
import { useDialogs } from './useDialogs';

it('lets a closed dialog end its work without closing the next one', () => {
  const { open, close, state, shown } = useDialogs<{ split: object; log: object }>();
  open('split', {});
  const closeSplit = shown('split')['onUpdate:modelValue'];
  close();
  open('log', {});
  closeSplit();
  expect(state.open).toBe('log');
  shown('log')['onUpdate:modelValue']();
  expect(state.open).toBeNull();
});
