import { mount } from '@vue/test-utils';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import Tooltip from './Tooltip.vue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const shownText = async (after: number) => {
  vi.advanceTimersByTime(after);
  await nextTick();
  return document.querySelector('[role="tooltip"]')?.textContent;
};

it('describes its control, unless that is called the same', async () => {
  const tooltip = mount(Tooltip, {
    props: { text: 'Ctrl+N' },
    slots: { default: '<button>New timer</button>' },
  });
  const description = () => tooltip.get('button').attributes('aria-description');
  expect(description()).toBe('Ctrl+N');
  await tooltip.setProps({ text: 'New timer' });
  expect(description()).toBeUndefined();
});

it('waits before it shows, and goes at once', async () => {
  const tooltip = mount(Tooltip, { props: { text: 'Start' }, slots: { default: 'anchor' } });
  await tooltip.trigger('mouseenter');
  expect(await shownText(199)).toBeUndefined();
  expect(await shownText(1)).toBe('Start');
  await tooltip.trigger('mouseleave');
  expect(await shownText(0)).toBeUndefined();

  for (const hides of [
    () => tooltip.trigger('mousedown'),
    () => window.dispatchEvent(new Event('hide-all-tooltips')),
  ]) {
    await tooltip.trigger('mouseenter');
    await hides();
    expect(await shownText(500)).toBeUndefined();
  }

  await tooltip.setProps({ text: '' });
  await tooltip.trigger('mouseenter');
  expect(await shownText(500)).toBeUndefined();
});
