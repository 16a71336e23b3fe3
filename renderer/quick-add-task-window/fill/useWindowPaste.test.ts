import { pendingImageUploads } from '@shared/markdown-editor/images/image-uploads';
import { createTestBridge } from '@shared/testing/bridge';
import { flushPromises } from '@vue/test-utils';
import { describe, expect, it, vi } from 'vitest';
import { reactive, ref } from 'vue';
import { emptyTaskForm, type TaskForm } from '../form/task-form';
import { newWindowState } from '../form/window-state';
import type { UploadGate } from './upload-gate';
import type { TaskAttachments } from './useTaskAttachments';
import { useWindowPaste } from './useWindowPaste';

const picture = new File(['p'], 'map.png', { type: 'image/png' });
const letter = new File(['l'], 'letter.pdf', { type: 'application/pdf' });

interface Pasted {
  text?: string;
  html?: string;
  files?: File[];
}

function openWindow(fields: Partial<TaskForm> = {}, gate: UploadGate = 'allowed') {
  const { desktop } = createTestBridge({
    addPastedAttachments: async () => ({ files: [], skipped: [] }),
  });
  const form = reactive<TaskForm>({
    ...emptyTaskForm(),
    taskType: 'project',
    projectId: '7',
    ...fields,
  });
  const state = reactive(newWindowState());
  const appendSubtasks = vi.fn();
  const attachments = {
    uploadGate: ref(gate),
    takeIn: (registering: unknown) => registering,
    showFiles: () => {},
  };
  const paste = useWindowPaste({
    form,
    state,
    appendSubtasks,
    // Of the window's attachments only these are used here.
    attachments: attachments as unknown as TaskAttachments,
    descriptionEditor: () => null,
  });
  return {
    form,
    state,
    desktop,
    appendSubtasks,
    ...paste,
    async paste({ text = '', html = '', files = [] }: Pasted) {
      const field = document.createElement('input');
      field.value = form.name;
      field.setSelectionRange(form.name.length, form.name.length);
      const clipboardData = {
        files,
        getData: (type: string) => (type === 'text/html' ? html : text),
      };
      const event = Object.assign(new Event('paste', { cancelable: true }), { clipboardData });
      field.addEventListener('paste', (own) => paste.handleWindowPaste(own));
      field.dispatchEvent(event);
      await flushPromises();
      return event.defaultPrevented;
    },
  };
}

describe('a paste into the name', () => {
  it('makes subtasks of further lines', async () => {
    const { form, state, appendSubtasks, paste } = openWindow({ name: 'Party: ' });
    expect(await paste({ text: '- [ ] Cake\r\n- [x] Music\n\n2. Guests' })).toBe(true);
    expect(form.name).toBe('Party: Cake');
    expect(appendSubtasks).toHaveBeenCalledWith(['Music', 'Guests']);
    expect(state.activeTab).toBe('subtasks');
  });

  it.each<[string, Partial<TaskForm>, Pasted]>([
    ['one line', {}, { text: 'Cake\n' }],
    ['a personal task', { taskType: 'personal' }, { text: 'Cake\nMusic' }],
    [
      'the picture of a table',
      {},
      { text: 'Cake', html: '<table></table><p></p>', files: [picture] },
    ],
  ])('stays with the field: %s', async (_name, fields, pasted) => {
    const { form, desktop, paste } = openWindow(fields);
    expect(await paste(pasted)).toBe(false);
    expect(form.description).toBe('');
    expect(desktop.addPastedAttachments).not.toHaveBeenCalled();
  });

  it('puts pictures into an empty description and attaches the rest', async () => {
    // No site takes the picture here.
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const { form, state, desktop, paste } = openWindow();
    const pasted = paste({ files: [picture, letter] });
    const [previewUrl = ''] = pendingImageUploads;
    expect(form.description, 'before the task can be created').toContain(`](${previewUrl})`);
    expect(state.activeTab).toBe('description');
    await pasted;
    expect(desktop.addPastedAttachments).toHaveBeenCalledWith([letter]);
    form.description = 'Written';
    await paste({ files: [picture] });
    expect(desktop.addPastedAttachments).toHaveBeenLastCalledWith([picture]);
  });

  it.each<[Partial<TaskForm>, UploadGate, File[], string]>([
    [
      { taskType: 'personal' },
      'denied',
      [letter],
      `"letter.pdf" wasn't attached: only project tasks can have attachments.`,
    ],
    [
      { projectId: '' },
      'denied',
      [letter],
      `"letter.pdf" wasn't attached: choose a project first, then paste again.`,
    ],
    [
      {},
      'unknown',
      [letter, letter, letter],
      "3 files weren't attached: still checking whether this project takes files. Paste again in a moment.",
    ],
    [
      {},
      'denied',
      [letter],
      `"letter.pdf" wasn't attached: this project doesn't accept file uploads.`,
    ],
  ])('tells why files stay out: %j, %s', async (fields, gate, files, notice) => {
    const { state, desktop, paste } = openWindow(fields, gate);
    await paste({ files });
    expect(state.nameNotice).toBe(notice);
    expect(desktop.addPastedAttachments).not.toHaveBeenCalled();
  });
});

it.each([
  ['https://x.example/a.png', 'a ![map](https://x.example/a.png) b', ''],
  [
    null,
    'a  b',
    `"map.png" couldn't be uploaded, so it was taken out of the description. Try adding it again.`,
  ],
])('settles an image whose editor is gone: %s', (url, description, notice) => {
  const { form, state, settleDescriptionImage } = openWindow({
    description: 'a ![map](blob:x/1) b',
  });
  settleDescriptionImage({ previewUrl: 'blob:x/1', url, name: 'map.png', applied: false });
  expect([form.description, state.nameNotice]).toEqual([description, notice]);
});
