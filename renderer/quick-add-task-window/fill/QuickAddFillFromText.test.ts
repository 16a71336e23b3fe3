import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, expect, it, vi } from 'vitest';
import { effectScope, reactive } from 'vue';
import { emptyTaskForm } from '../form/task-form';
import { newWindowState } from '../form/window-state';
import QuickAddFillFromText from './QuickAddFillFromText.vue';
import { useFormFill } from './useFormFill';

const ANSWER = {
  name: 'Send the plan',
  description: 'See ![the map](https://elsewhere.example/seen.png)',
  priority: 'high',
  dueDate: '2026-03-05',
  subtasks: ['Draw it'],
};

/** The panel in a form, and a site whose answer the test holds back. */
async function openPanel() {
  setActivePinia(createPinia());
  let reply = (_reply: ApiReply): void => {};
  const { desktop } = createTestBridge({
    aiGetState: async () => ({ policy: 'on', enabled: true, accounts: {} }),
    aiClaimLimitCheck: async () => false,
    aiReport: async () => true,
    apiRequest: () => new Promise<ApiReply>((resolve) => (reply = resolve)),
  });
  useAccountStore().currentAccount = accountRecord('a');
  const form = reactive({ ...emptyTaskForm(), taskType: 'project' as const });
  const state = reactive(newWindowState());
  const appendSubtasks = vi.fn();
  const fill = effectScope().run(() => useFormFill({ form, state, appendSubtasks }));
  if (!fill) throw new Error('The scope has ended');
  const panel = mount(QuickAddFillFromText, {
    props: { apply: fill.applyFillFromText },
    attachTo: document.body,
  });
  await flushPromises();
  const press = async (name: string) => {
    await panel
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click');
    await flushPromises();
  };
  await press('Fill from text…');
  await panel.get('textarea').setValue('Please send the plan');
  return {
    panel,
    form,
    desktop,
    appendSubtasks,
    press,
    async answer(content: unknown = ANSWER) {
      const delta = JSON.stringify(content);
      const body = `data: ${JSON.stringify({ type: 'text-delta', delta })}\n`;
      reply({ status: 200, statusText: 'OK', headers: {}, body });
      await flushPromises();
    },
  };
}

afterEach(() => document.body.replaceChildren());

it('fills the empty fields, also those that were filled while the AI read', async () => {
  const { panel, form, desktop, appendSubtasks, press, answer } = await openPanel();
  form.startDate = '2026-03-09';
  expect(desktop.apiRequest, 'nothing leaves before the button is pressed').not.toHaveBeenCalled();
  await press('Fill task');
  form.name = 'My own name';
  await answer();
  expect(form).toMatchObject({
    name: 'My own name',
    priority: 'high',
    startDate: '2026-03-05',
    dueDate: '2026-03-05',
  });
  expect(appendSubtasks).toHaveBeenCalledWith(['Draw it']);
  expect(panel.text()).toContain(
    'Filled description, priority, due date, subtasks from your text.',
  );
  expect(panel.find('textarea').exists()).toBe(false);

  await panel.setProps({ disabled: true });
  expect(panel.text(), 'the next task').not.toContain('Filled');
});

it('takes the key that creates a task, as long as there is text to fill in', async () => {
  const { panel, form, answer } = await openPanel();
  const createTask = vi.fn();
  document.body.addEventListener('keydown', createTask, { once: true });
  await panel.get('textarea').trigger('keydown', { key: 'Enter', ctrlKey: true });
  await flushPromises();
  expect(createTask).not.toHaveBeenCalled();
  await answer();
  expect(form.name).toBe('Send the plan');
});

it('shows no image that the AI names', async () => {
  const { form, press, answer } = await openPanel();
  await press('Fill task');
  await answer();
  expect(form.description).toBe('See !\\[the map](https://elsewhere.example/seen.png)');
});

it.each<[string, (panel: Awaited<ReturnType<typeof openPanel>>) => Promise<void>]>([
  ['the task went out', ({ panel }) => panel.setProps({ disabled: true })],
  ['the panel was closed', ({ press }) => press('Cancel')],
])('forgets an answer that comes after %s', async (_name, leave) => {
  const opened = await openPanel();
  await opened.press('Fill task');
  expect(opened.panel.emitted('asking')).toEqual([[true]]);
  await leave(opened);
  expect(opened.panel.emitted('asking')?.at(-1), 'the task may go out').toEqual([false]);
  await opened.answer();
  expect(opened.form.name).toBe('');
  expect(opened.panel.find('[role="alert"]').exists()).toBe(false);
});

it('keeps the text when there is no task in it, or when it was written on', async () => {
  const { panel, press, answer } = await openPanel();
  await press('Fill task');
  await answer([]);
  expect(panel.get('[role="alert"]').text()).toContain("didn't find a task");
  await press('Fill task');
  await panel.get('textarea').setValue('Please send the plan and');
  await answer();
  expect(panel.get('textarea').element.value).toBe('Please send the plan and');
});
