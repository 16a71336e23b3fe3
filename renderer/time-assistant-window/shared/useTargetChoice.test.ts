import type { PickerProject } from '@common/projects/records';
import type { ApiReply } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it } from 'vitest';
import { effectScope, ref } from 'vue';
import { readLastProjectId, rememberLastProjectId } from './logging-defaults';
import { useTargetChoice, type TargetChoice } from './useTargetChoice';

const website: PickerProject = { id: 7, name: 'Website', company: { name: 'Acme' } };
const isOpen = ref(true);
let bridge: ReturnType<typeof createTestBridge>;

beforeEach(() => {
  localStorage.clear();
  isOpen.value = true;
  bridge = createTestBridge();
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

function open(options = {}): TargetChoice {
  const choice = effectScope(true).run(() =>
    useTargetChoice({ isOpen: () => isOpen.value, ...options }),
  );
  if (!choice) throw new Error('No scope');
  return choice;
}

const stateOf = ({ projectId, projectName, task }: TargetChoice) => [
  projectId.value,
  projectName.value,
  task.value?.name,
];

it('drops a remembered project that takes no time any more, and only that', () => {
  rememberLastProjectId(9);
  const choice = open();
  choice.startFromMemory();
  choice.takeProjects([]);
  expect(choice.target.value).toEqual({ projectId: '9' });
  choice.takeProjects([website]);
  expect(choice.target.value).toBeNull();

  // The picker's first page may lack a project that the item has.
  choice.start({ projectId: 9, projectName: 'Archive' });
  choice.takeProjects([website]);
  expect(stateOf(choice)).toEqual(['9', 'Archive', undefined]);
});

it('keeps a task that was chosen before the projects were there', () => {
  rememberLastProjectId(9);
  const choice = open();
  choice.startFromMemory();
  bridge.emit('task-selected', { id: 1, content: 'Plan', 'project-id': 9, 'project-name': 'Old' });
  choice.takeProjects([website]);
  expect(stateOf(choice)).toEqual(['9', 'Old', 'Plan']);
});

it('names the project as the picker does', () => {
  const choice = open();
  choice.start({ projectId: '7' });
  choice.takeProjects([website]);
  expect(stateOf(choice)).toEqual(['7', 'Website (Acme)', undefined]);
});

it('goes with a chosen task into its project', () => {
  const choice = open();
  choice.start({ projectId: 7, projectName: 'Website (Acme)' });
  bridge.emit('task-selected', { id: 1, content: 'Plan', 'project-id': '7', 'project-name': 'W' });
  expect(stateOf(choice)).toEqual(['7', 'Website (Acme)', 'Plan']);
  expect(choice.target.value).toEqual({ taskId: 1 });

  bridge.emit('task-selected', { id: 2, content: 'Draw', 'project-id': 8, 'project-name': 'App' });
  expect(stateOf(choice)).toEqual(['8', 'App', 'Draw']);
  // Chosen for another account, while this one was already on the screen.
  bridge.emit('task-selected', { id: 3, content: 'Sing', 'project-id': 9, accountUuid: 'b' });
  expect(stateOf(choice)).toEqual(['8', 'App', 'Draw']);

  choice.pickProject('8', 'App');
  expect(stateOf(choice)).toEqual(['8', 'App', 'Draw']);
  choice.pickProject('7', 'Website (Acme)');
  expect(stateOf(choice)).toEqual(['7', 'Website (Acme)', undefined]);
  isOpen.value = false;
  expect(choice.target.value).toBeNull();
});

it('remembers a picked project at once only where the dialog says so', () => {
  open().pickProject('7', 'Website');
  expect(readLastProjectId()).toBe('');
  const choice = open({ remembersPick: true });
  choice.pickProject('7', 'Website');
  choice.pickProject('', null);
  expect([readLastProjectId(), choice.projectId.value]).toEqual(['7', '']);
});

it('lets nobody wait for projects that the page has listed before', async () => {
  const page = (...projects: object[]) => jsonReply({ projects, meta: { page: {} } });
  bridge.desktop.apiRequest.mockResolvedValueOnce(page({ id: 7, name: 'Website' }));
  await open().loadProjects();

  let answer = (_reply: ApiReply): void => {};
  bridge.desktop.apiRequest.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const choice = open();
  choice.start({ projectId: 7 });
  const loaded = choice.loadProjects();
  const listed = () => choice.projects.value.map(({ name }) => name);
  expect([choice.isLoading.value, listed(), stateOf(choice)[1]]).toEqual([
    false,
    ['Website'],
    'Website',
  ]);
  answer(page({ id: 7, name: 'Website' }, { id: 8, name: 'App' }));
  await loaded;
  expect(listed()).toEqual(['Website', 'App']);

  // Those of a list that breaks off would hide the others.
  const next = open();
  const broken = { projects: [{ id: 7, name: 'Website' }], meta: { page: { hasMore: true } } };
  bridge.desktop.apiRequest.mockResolvedValueOnce(jsonReply(broken));
  bridge.desktop.apiRequest.mockResolvedValueOnce(jsonReply({}, 503));
  await next.loadProjects();
  expect(next.projects.value.map(({ name }) => name)).toEqual(['Website', 'App']);
});
