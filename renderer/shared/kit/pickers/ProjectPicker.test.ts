import type { PickerProject } from '@common/projects/records';
import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useSettingsStore } from '@shared/settings/settings-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { DOMWrapper, flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import Dropdown from './Dropdown.vue';
import LoadErrorNotice from './LoadErrorNotice.vue';
import ProjectPicker from './ProjectPicker.vue';

const project = (id: number, more: object = {}) => ({ id, name: `Project ${id}`, ...more });

/** The picker's requests; each waits until it is answered. */
function requests() {
  const asked: { url: URL; reply: (reply: ApiReply) => Promise<void> }[] = [];
  createTestBridge({
    apiRequest: ({ url }) =>
      new Promise((resolve) => {
        const reply = async (given: ApiReply) => {
          resolve(given);
          await flushPromises();
        };
        asked.push({ url: new URL(url), reply });
      }),
  });
  return asked;
}

function labels(picker: ReturnType<typeof mount>): string[] {
  const { options } = picker.findComponent(Dropdown).vm.$props as { options: { label: string }[] };
  return options.map(({ label }) => label);
}

beforeEach(() => {
  setActivePinia(createPinia());
  createTestBridge();
  useAccountStore().setCurrentAccount(accountRecord('finch'), true);
  vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

it('lists the projects that take time, page by page, of the account that it began with', async () => {
  const asked = requests();
  useSettingsStore().starredOnly = true;
  const picker = mount(ProjectPicker, { props: { modelValue: 1 } });
  await flushPromises();
  expect(picker.text()).toContain('Loading projects…');
  expect(asked[0]?.url.pathname).toBe('/projects/api/v3/projects.json');
  expect(Object.fromEntries(asked[0]?.url.searchParams ?? [])).toMatchObject({
    page: '1',
    onlyProjectsThatCanLogTime: 'true',
    usersWithExplicitMembershipIds: '12',
    onlyStarredProjects: 'true',
  });

  await asked[0]?.reply(
    jsonReply({
      projects: [project(1, { companyId: 5 }), project(2, { status: 'archived' }), project(3)],
      meta: { page: { hasMore: true }, permissions: { 3: { addTime: false } } },
      included: { companies: { 5: { id: 5, name: 'Acme' } } },
    }),
  );
  expect(picker.text()).toContain('Project 1 (Acme)');
  const [[loaded]] = picker.emitted('projects-loaded') as [[PickerProject[]]];
  expect(labels(picker)).toEqual(['Project 1 (Acme)']);

  useAccountStore().setCurrentAccount(accountRecord('kestrel'), true);
  await asked[1]?.reply(jsonReply({ projects: [project(4)], meta: { page: { hasMore: true } } }));
  expect(loaded.map(({ id }) => id)).toEqual([1, 4]);
  expect(asked.map(({ url }) => `${url.host} ${url.searchParams.get('page')}`)).toEqual([
    'finch.lumivane.example 1',
    'finch.lumivane.example 2',
    'finch.lumivane.example 3',
  ]);

  await asked[2]?.reply(jsonReply({}, 500));
  expect(labels(picker)).toEqual(['Project 1 (Acme)', 'Project 4']);
  expect(picker.findComponent(LoadErrorNotice).exists()).toBe(false);
  expect(picker.emitted('projects-loaded')).toHaveLength(1);
});

it('asks for no further page when it is gone', async () => {
  const asked = requests();
  const picker = mount(ProjectPicker);
  await flushPromises();
  picker.unmount();
  await asked[0]?.reply(jsonReply({ projects: [project(1)], meta: { page: { hasMore: true } } }));
  expect(asked).toHaveLength(1);
});

it.each([
  ['a refusal', jsonReply({}, 403), "You don't have access to load projects."],
  ['an answer without projects', jsonReply({ STATUS: 'OK' }), "Couldn't load projects."],
])('offers to try again after %s', async (_name, reply, message) => {
  const asked = requests();
  const picker = mount(ProjectPicker, { props: { timeLoggingOnly: false } });
  await flushPromises();
  await asked[0]?.reply(reply);
  expect(picker.text()).toContain('Projects failed to load');
  expect(picker.get('[role="alert"]').text()).toContain(message);

  await picker.get('[role="alert"] button').trigger('click');
  await asked[1]?.reply(jsonReply({ projects: [project(2, { status: 'archived' })] }));
  expect(labels(picker)).toEqual(['Project 2']);
  expect(picker.find('[role="alert"]').exists()).toBe(false);
});

it('asks again by itself for what it lacks when the network is back', async () => {
  const asked = requests();
  mount(ProjectPicker);
  await flushPromises();
  await asked[0]?.reply(jsonReply({}, 503));
  window.dispatchEvent(new Event('online'));
  await asked[1]?.reply(jsonReply({ projects: [project(1)] }));
  window.dispatchEvent(new Event('online'));
  expect(asked).toHaveLength(2);
});

it('shows its owner’s list and leaves the loading to it', async () => {
  const asked = requests();
  const projects: PickerProject[] = [{ ...project(1), company: { name: 'Acme' } }];
  const picker = mount(ProjectPicker, { props: { modelValue: null, projects, allowNone: true } });
  expect(picker.get('button').text()).toBe('None selected');
  const dropdown = picker.findComponent(Dropdown);
  dropdown.vm.$emit('change', '1');
  dropdown.vm.$emit('change', '');
  expect(picker.emitted()).toMatchObject({
    'update:modelValue': [['1'], ['']],
    change: [
      ['1', 'Project 1 (Acme)'],
      ['', null],
    ],
  });

  await picker.setProps({ projects: [], loadError: { kind: 'server', message: 'No luck' } });
  await picker.get('[role="alert"] button').trigger('click');
  expect(picker.emitted('retry')).toHaveLength(1);
  expect(asked).toHaveLength(0);
});

it('takes what somebody looks for while the projects are still on their way', async () => {
  const projects: PickerProject[] = [1, 2, 3].map((id) => ({ ...project(id), company: null }));
  const props = { projects, working: true };
  const picker = mount(ProjectPicker, { props, attachTo: document.body });
  await picker.get('button').trigger('click');
  const filter = new DOMWrapper(document.querySelector('input'));
  await filter.setValue('project 2');
  await filter.trigger('keydown', { key: 'Enter' });
  expect(picker.emitted('change')).toBeUndefined();
  await picker.setProps({ working: false });
  await filter.trigger('keydown', { key: 'Enter' });
  expect(picker.emitted('change')).toEqual([['2', 'Project 2']]);
  picker.unmount();
});

it('keeps the keyboard when the projects fail to load while somebody looks for one', async () => {
  const props = { projects: [], working: true };
  const picker = mount(ProjectPicker, { props, attachTo: document.body });
  const button = picker.get('button');
  button.element.focus();
  await button.trigger('click');
  await flushPromises();
  expect(document.activeElement?.tagName).toBe('INPUT');
  await picker.setProps({ working: false, loadError: { kind: 'server', message: 'No luck' } });
  expect(document.activeElement).toBe(button.element);
  await button.trigger('click');
  expect(picker.emitted('retry')).toHaveLength(1);
  picker.unmount();
});
