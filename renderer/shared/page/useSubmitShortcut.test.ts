import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { beforeEach, expect, it, vi } from 'vitest';
import { defineComponent, h } from 'vue';
import { useSubmitShortcut } from './useSubmitShortcut';

const submit = vi.fn();
const Form = defineComponent(() => {
  const { submitShortcutHint } = useSubmitShortcut(submit);
  return () => h('p', submitShortcutHint);
});

function press(init: KeyboardEventInit = {}): KeyboardEvent {
  const event = new KeyboardEvent('keydown', {
    key: 'Enter',
    ctrlKey: true,
    bubbles: true,
    cancelable: true,
    ...init,
  });
  document.body.dispatchEvent(event);
  return event;
}

beforeEach(() => {
  submit.mockClear();
  createTestBridge();
});

it('submits once for a held key, and only while it is shown', () => {
  const form = mount(Form);
  expect(form.text()).toBe('Ctrl+Enter');
  press();
  expect(press({ repeat: true }).defaultPrevented).toBe(true);
  press({ ctrlKey: false, metaKey: true });
  expect(submit).toHaveBeenCalledTimes(1);
  form.unmount();
  press();
  expect(submit).toHaveBeenCalledTimes(1);
});

it('leaves the key to an open dialog', () => {
  const form = mount(Form);
  document.body.insertAdjacentHTML('beforeend', '<div data-alert-modal></div>');
  expect(press().defaultPrevented).toBe(false);
  expect(submit).not.toHaveBeenCalled();
  document.body.replaceChildren();
  form.unmount();
});
