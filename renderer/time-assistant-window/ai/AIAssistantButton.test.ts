import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import SummarisedText from '../shared/SummarisedText.vue';
import AIAssistantButton from './AIAssistantButton.vue';

const answering = (text: string, status = 200): ApiReply => ({
  status,
  statusText: '',
  headers: {},
  body: `data: ${JSON.stringify({ type: 'text-delta', delta: text })}\n`,
});
const told = () => useToasts().toasts.value.map(({ message }) => message);

let answer: (reply: ApiReply) => void;
let desktop: ReturnType<typeof createTestBridge>['desktop'];

async function open(props: InstanceType<typeof AIAssistantButton>['$props'], enabled = true) {
  setActivePinia(createPinia());
  ({ desktop } = createTestBridge({
    aiGetState: async () => ({ policy: 'on', enabled, accounts: {} }),
    aiCheckSite: async () => false,
    aiClaimLimitCheck: async () => false,
    aiReport: async () => true,
    apiRequest: () => new Promise<ApiReply>((resolve) => (answer = resolve)),
  }));
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  const button = mount(AIAssistantButton, { props, attachTo: document.body });
  await flushPromises();
  return {
    button,
    async press() {
      button.get('button').element.focus();
      await button.get('button').trigger('click');
      await flushPromises();
    },
  };
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { toasts, hideToast } = useToasts();
  for (const { id } of toasts.value) hideToast(id);
});

it('hands the answer on, one at a time, and keeps the focus', async () => {
  const { button, press } = await open({ promptBuilder: async () => 'Describe' });
  await press();
  await press();
  expect(button.get('button').attributes('aria-label')).toBe('AI Assistant working');
  answer(answering(' Wrote it. '));
  await flushPromises();
  expect(button.emitted('result')).toEqual([['Wrote it.']]);
  expect(desktop.apiRequest).toHaveBeenCalledTimes(1);
  expect(document.activeElement).toBe(button.get('button').element);
});

it('is not there without the AI, nor for another account than the one it writes about', async () => {
  const { button: without } = await open({ prompt: 'Describe' }, false);
  expect(without.find('button').exists()).toBe(false);
  const { button } = await open({ prompt: 'Describe' });
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  expect(button.find('button').exists()).toBe(false);
});

it('tells why nothing came', async () => {
  const { button, press } = await open({ prompt: 'Describe' });
  await press();
  answer(answering('', 429));
  await flushPromises();
  expect(told()).toEqual(['Reached the AI request limit. Try again in a few minutes.']);
  expect(button.emitted('error')).toHaveLength(1);

  await button.setProps({ promptBuilder: () => '' });
  await press();
  expect(told()[1]).toBe("Couldn't get a response from the AI assistant. Try again.");
  expect(button.emitted('error')).toHaveLength(1);
});

it('is silent about an answer that nobody waits for any more', async () => {
  const { button, press } = await open({ prompt: 'Describe' });
  await press();
  button.unmount();
  answer(answering('', 500));
  await flushPromises();
  expect(told()).toEqual([]);
});

it('offers its answer to a person who has typed on meanwhile', async () => {
  setActivePinia(createPinia());
  createTestBridge({});
  const field = mount(SummarisedText, {
    props: {
      id: 'text',
      prompt: 'Describe',
      modelValue: 'Call',
      'onUpdate:modelValue': (modelValue: string) => field.setProps({ modelValue }),
    },
    attachTo: document.body,
  });
  const { vm: button } = field.getComponent(AIAssistantButton);
  const { element } = field.get('textarea');
  const press = (name: string) =>
    field
      .findAll('button')
      .find((one) => one.text() === name)
      ?.trigger('click');
  button.$emit('ask');
  await field.get('textarea').setValue('Called Ann');
  button.$emit('result', 'Wrote the plan.');
  await flushPromises();
  expect(element.value).toBe('Called Ann');
  await press('Add beneath');
  expect(element.value).toBe('Called Ann\nWrote the plan.');
  await press('Undo');
  expect([element.value, document.activeElement]).toEqual(['Called Ann', element]);

  button.$emit('ask');
  button.$emit('result', 'Wrote the plan.');
  await flushPromises();
  expect(element.value).toBe('Wrote the plan.');
});
