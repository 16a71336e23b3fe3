import type { AttachmentUploadResult } from '@common/attachments/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { newSubtaskDraft } from '@common/tasks/subtasks';
import { flushPromises, mount } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { reactive } from 'vue';
import { emptyTaskForm, type TaskForm } from '../form/task-form';
import { newWindowState, type WindowState } from '../form/window-state';
import { useTaskAttachments, type TaskAttachments } from './useTaskAttachments';

const OPEN_PROJECT = { directUploads: true, filesTab: true, canAddFiles: true };

let form: TaskForm;
let state: WindowState;
let files: TaskAttachments;
let siteAllows: boolean | null;
let close: () => void;
let desktop: ReturnType<typeof createTestBridge>['desktop'];

/** A window for a project task, whose uploads succeed at once. */
async function open(): Promise<void> {
  const page = mount({
    setup: () => {
      files = useTaskAttachments(form, state);
      return () => null;
    },
  });
  close = () => {
    page.unmount();
    close = () => {};
  };
  await flushPromises();
}

const file = (name: string) => ({ token: name, name, size: 1, type: '' });

async function add(name: string, owner: string | null = null): Promise<void> {
  files.addRegisteredFiles({ files: [file(name)], skipped: [] }, owner);
  await flushPromises();
}

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  setActivePinia(createPinia());
  siteAllows = true;
  ({ desktop } = createTestBridge({
    apiRequest: async ({ url }) => {
      if (!url.endsWith('/account.json')) return jsonReply({ url: 'https://x.example', ref: 'tf' });
      return siteAllows === null
        ? jsonReply({}, 500)
        : jsonReply({ account: { canUploadFilesDirectly: siteAllows } });
    },
    uploadAttachment: async (): Promise<AttachmentUploadResult> => ({ ok: true, status: 200 }),
  }));
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  form = reactive({ ...emptyTaskForm(), taskType: 'project', projectId: '7' });
  state = reactive({ ...newWindowState(), projectGate: OPEN_PROJECT });
});
afterEach(() => close());

it('holds the task back until its files are there', async () => {
  await open();
  let register = (_name: string): void => {};
  const registering = new Promise<{ files: ReturnType<typeof file>[]; skipped: [] }>((resolve) => {
    register = (name) => resolve({ files: [file(name)], skipped: [] });
  });
  const taken = files.takeIn(registering);
  expect(files.statusText.value).toBe('Checking attachments…');
  register('a');
  await taken;
  expect(files.statusText.value).toBe('Uploading 1 file...');
  await flushPromises();
  expect([files.statusText.value, state.attachments[0]?.status]).toEqual(['', 'done']);
  form.taskType = 'personal';
  await flushPromises();
  expect([files.filesTab.value, state.attachments.length], 'kept for a project').toEqual([null, 1]);
});

it.each<[string, () => void]>([
  ['the project takes none', () => (state.projectGate = { ...OPEN_PROJECT, canAddFiles: false })],
  ['its settings cannot be read', () => (state.projectGate = false)],
])('takes the files out and says so when %s', async (_name, change) => {
  await open();
  await add('a');
  state.projectGate = null;
  await flushPromises();
  expect([files.uploadGate.value, state.attachments.length]).toEqual(['unknown', 1]);
  change();
  await flushPromises();
  expect(state).toMatchObject({
    attachments: [],
    projectNotice: "Attachments were removed: this project doesn't accept file uploads.",
  });
  expect(desktop.releaseAttachments).toHaveBeenCalledWith(['a']);
});

it.each([
  [true, 'allowed'],
  [false, 'denied'],
  [null, 'denied'],
])('asks the site whether it takes files: %s', async (answer, gate) => {
  siteAllows = answer;
  await open();
  expect(files.uploadGate.value).toBe(gate);
});

it('says where the person is what it could not take', async () => {
  await open();
  const skipped = [{ name: 'Photos', reason: 'folder' as const }];
  const notice = "Not attached: Photos (folders can't be attached).";
  files.addRegisteredFiles({ files: [], skipped }, 'a subtask');
  expect(state).toMatchObject({ projectNotice: notice, attachmentNotice: '' });
  desktop.addDroppedAttachments.mockResolvedValue({ files: [], skipped });
  await files.addDroppedFiles([]);
  expect(state).toMatchObject({ attachmentNotice: notice, activeTab: 'files' });
});

it('leaves who writes on another tab there when dropped files come', async () => {
  await open();
  const skipped = [{ name: 'Photos', reason: 'folder' as const }];
  desktop.addDroppedAttachments.mockResolvedValue({ files: [file('a')], skipped });
  const field = document.body.appendChild(document.createElement('input'));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'w', bubbles: true }));
  await files.addDroppedFiles([]);
  expect(state).toMatchObject({ attachments: [{ name: 'a' }], activeTab: 'details' });
  expect(state.projectNotice).toContain('Not attached: Photos');
  window.dispatchEvent(new Event('pointerdown'));
  await files.addDroppedFiles([]);
  expect(state.activeTab).toBe('files');
});

it('lets files go with their subtask, their account and the window', async () => {
  form.subtasks = [newSubtaskDraft('One', { key: 'one' }), newSubtaskDraft('Two', { key: 'two' })];
  await open();
  await add('of one', 'one');
  await add('of two', 'two');
  await add('of the task');
  form.subtasks.shift();
  await flushPromises();
  expect(state.attachments.map(({ name }) => name)).toEqual(['of two', 'of the task']);

  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  expect(state).toMatchObject({
    attachments: [],
    attachmentNotice: 'Attachments were removed: they were uploaded for the other account.',
  });
  await add('of b');
  close();
  expect(desktop.releaseAttachments).toHaveBeenLastCalledWith(['of b']);
});
