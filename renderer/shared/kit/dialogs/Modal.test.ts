import { mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { nextTick } from 'vue';
import Modal from './Modal.vue';

afterEach(() => vi.useRealTimers());

it('submits nothing with the second click of the double one that opened it', async () => {
  vi.useFakeTimers({ toFake: ['performance'] });
  const modal = mount(Modal, { props: { modelValue: true, title: 'Log time' } });
  await nextTick();
  const submit = document.querySelector('[type="submit"]');
  const click = () =>
    submit?.dispatchEvent(new MouseEvent('click', { detail: 2, bubbles: true, cancelable: true }));
  click();
  expect(modal.emitted('submit')).toBeUndefined();
  vi.advanceTimersByTime(1000);
  click();
  expect(modal.emitted('submit')).toHaveLength(1);
  modal.unmount();
});
