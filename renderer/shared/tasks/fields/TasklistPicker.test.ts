import { useAccountStore } from '@shared/accounts/account-store';
import Dropdown from '@shared/kit/pickers/Dropdown.vue';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import TasklistPicker from './TasklistPicker.vue';

const apiRequest = vi.fn();

beforeEach(() => {
  setActivePinia(createPinia());
  apiRequest.mockReset();
  apiRequest.mockImplementation(async () =>
    jsonReply({
      tasklists: [
        { id: 31, name: 'Design' },
        { id: 32, name: 'Build' },
      ],
    }),
  );
  createTestBridge({ apiRequest });
  useAccountStore().setCurrentAccount(accountRecord('finch'), true);
});

it('lets go of its task list when the project changes', async () => {
  const picker = mount(TasklistPicker, { props: { projectId: 7, modelValue: 32 } });
  await flushPromises();
  const button = () => picker.get('[role="combobox"]');
  expect(button().text()).toBe('Build');
  picker.findComponent(Dropdown).vm.$emit('change', '31');
  await picker.setProps({ modelValue: '31' });

  // The same project as text is no other project.
  await picker.setProps({ projectId: '7' });
  expect(apiRequest).toHaveBeenCalledTimes(1);
  await picker.setProps({ projectId: null });
  expect(button().attributes()).toHaveProperty('disabled');
  expect(button().text()).toBe('Select a task list…');
  expect(picker.emitted('update:modelValue')).toEqual([['31'], ['']]);
  expect(picker.emitted('change')).toEqual([['31']]);
  expect(picker.emitted('tasklists-loaded')).toHaveLength(1);
});

it('shows its owner’s list and asks for none', async () => {
  const tasklists = [
    { id: 5, name: 'Own', projectId: 7, status: '', complete: false, 'uncompleted-count': 0 },
  ];
  const picker = mount(TasklistPicker, { props: { projectId: 7, modelValue: 5, tasklists } });
  await flushPromises();
  expect(picker.text()).toContain('Own');
  expect(apiRequest).not.toHaveBeenCalled();
});
