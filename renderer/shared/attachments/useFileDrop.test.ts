import { mount } from '@vue/test-utils';
import { expect, it, vi } from 'vitest';
import { useFileDrop } from './useFileDrop';

it('takes files while the window is open to them, and leaves other drags alone', () => {
  let isOpen = false;
  const take = vi.fn();
  let drop: ReturnType<typeof useFileDrop> | undefined;
  const page = mount({
    setup: () => {
      drop = useFileDrop({ isOpen: () => isOpen, take });
      return () => null;
    },
  });
  const plan = new File([''], 'plan.txt');
  const drag = (name: string, types = ['Files']) => {
    const dataTransfer = { types, files: [plan], dropEffect: '' };
    const event = new DragEvent(name, { cancelable: true });
    // The class takes none here.
    Object.defineProperty(event, 'dataTransfer', { value: dataTransfer });
    window.dispatchEvent(event);
    return [event.defaultPrevented, dataTransfer.dropEffect, drop?.isOver.value];
  };

  expect(drag('dragover', ['text/plain'])).toEqual([false, '', false]);
  drag('dragenter');
  expect(drag('dragover')).toEqual([true, 'none', false]);
  expect(drag('drop'), 'or the page would give way to the file').toEqual([true, '', false]);
  expect(take).not.toHaveBeenCalled();

  isOpen = true;
  drag('dragenter');
  expect(drag('dragover')).toEqual([true, 'copy', true]);
  drag('drop');
  expect([take.mock.calls, drop?.isOver.value]).toEqual([[[[plan]]], false]);
  page.unmount();
});
