import type { DocumentEditorRow, LockedFileChoice } from '@common/document-editor/records';
import type { Outcome } from '@common/shell/records';
import { createTestBridge } from '@shared/testing/bridge';
import { editedFile, editorState } from '@shared/testing/document-editor';
import { flushPromises, mount, type VueWrapper } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import DocumentEditorWindow from './DocumentEditorWindow.vue';

let page: VueWrapper | undefined;

afterEach(() => {
  page?.unmount();
  vi.unstubAllGlobals();
});

async function openWindow(state = editorState(), answer: () => Promise<Outcome> = succeed) {
  const bridge = createTestBridge({
    documentEditor: {
      getState: async () => state,
      finish: answer,
      upload: answer,
      resolveConflict: answer,
      choose: answer,
    },
  });
  page = mount(DocumentEditorWindow, { attachTo: document.body });
  await flushPromises();
  const show = async (next: typeof state) => {
    bridge.emit('document-editor:state', next);
    await flushPromises();
  };
  return { ...bridge, show };
}

const succeed = async (): Promise<Outcome> => ({ success: true });
const withFile = (more?: Partial<DocumentEditorRow>) =>
  editorState({ entries: [editedFile(more)] });
const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('li button')];
const button = (label: string) =>
  [...document.querySelectorAll('button')].find((one) => one.textContent?.trim() === label);
const alertText = () => document.querySelector('li [role="alert"]')?.textContent;

async function press(label: string): Promise<void> {
  button(label)?.focus();
  button(label)?.click();
  await flushPromises();
}

it.each<[Partial<DocumentEditorRow>, string]>([
  [{}, 'Open, Done, Show in folder, Stop editing without uploading'],
  [{ status: 'changed' }, 'Open, Upload, Done, Show in folder, Stop editing without uploading'],
  [{ status: 'downloading' }, 'Show in folder, Stop editing without uploading'],
  [{ status: 'uploading' }, 'Open, Show in folder'],
  [{ status: 'missing' }, 'Done, Show in folder, Stop editing without uploading'],
  [
    { status: 'error', error: { message: 'Signed out.', retryable: false } },
    'Open, Done, Show in folder, Stop editing without uploading',
  ],
  [
    { status: 'conflict' },
    'Open, Upload mine as a new version, Use theirs, Show in folder, Stop editing without uploading',
  ],
])('lets people do with %o: %s', async (more, expected) => {
  await openWindow(withFile(more));
  const enabled = buttons().filter(({ disabled }) => !disabled);
  expect(enabled.map(({ textContent }) => textContent?.trim()).join(', ')).toBe(expected);
});

it('asks before their version replaces the changes', async () => {
  const { desktop } = await openWindow(withFile({ status: 'conflict' }));
  const { resolveConflict } = desktop.documentEditor;
  await press('Use theirs');
  await press('Cancel');
  expect(resolveConflict).not.toHaveBeenCalled();
  await press('Use theirs');
  document.querySelector<HTMLElement>('[data-alert-modal] button:last-of-type')?.click();
  await flushPromises();
  expect(vi.mocked(resolveConflict).mock.calls).toEqual([['plan', 'download']]);
});

it('holds a file while its action runs, then gives the keyboard back', async () => {
  let answer = (_outcome: Outcome): void => {};
  const { show } = await openWindow(
    editorState({ entries: [editedFile(), editedFile({ id: 'notes' })] }),
    () => new Promise((resolve) => (answer = resolve)),
  );
  await press('Done');
  const enabledIn = (row: Element) => row.querySelectorAll('button:not(:disabled)').length;
  expect([...document.querySelectorAll('li')].map(enabledIn)).toEqual([0, 4]);
  // Browsers take the focus from a button that is disabled.
  button('Open folder')?.focus();
  button('Open folder')?.blur();
  answer({ success: false, error: 'Plan.docx looks like it is still open in its app.' });
  await flushPromises();
  expect(alertText()).toContain('still open');
  expect(document.activeElement).toBe(button('Done'));

  await show(withFile({ letGoByItsApp: true }));
  expect(alertText()).toBeUndefined();
});

it('says once why an upload failed', async () => {
  const error = { message: 'Lumivane refused the new version.', retryable: true };
  const { show } = await openWindow(withFile({ status: 'changed' }), async () => ({
    success: false,
    error: error.message,
  }));
  await press('Upload');
  expect(alertText()).toBe(error.message);
  await show(withFile({ status: 'error', error }));
  expect(alertText()).toBeUndefined();
  await press('Upload');
  expect(alertText()).toBeUndefined();
});

it('says no longer that a file can’t be read once its drive is back', async () => {
  const gone = withFile({ status: 'missing' });
  const unreadable = { success: false, error: 'The file couldn’t be read.' } as const;
  const { show } = await openWindow(withFile({ status: 'changed' }), async () => unreadable);
  await press('Upload');
  await show(gone);
  expect(alertText()).toBeUndefined();
  await press('Done');
  expect(alertText()).toBe(unreadable.error);
  await show(withFile());
  expect(alertText()).toBeUndefined();
});

const choice: LockedFileChoice = {
  requestId: 'r1',
  kind: 'fresh',
  title: '',
  message: '',
  showAccounts: false,
  candidates: ['Plan', 'Notes'].map((name, index) => ({
    id: `${index}`,
    accountLabel: '',
    name,
    extension: 'md',
    projectName: null,
    lockedAt: null,
  })),
};

it('asks which file was meant, with the keyboard too', async () => {
  const { desktop, show } = await openWindow();
  await show(editorState({ choice }));
  const key = async (name: string) => {
    const init = { key: name, bubbles: true, cancelable: true };
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', init));
    await flushPromises();
  };
  expect(document.activeElement?.role).toBe('dialog');
  await key('ArrowUp');
  expect(document.activeElement?.textContent).toContain('Notes.md');
  (document.activeElement as HTMLElement).click();
  await flushPromises();
  await show(editorState({ choice: { ...choice, requestId: 'r2' } }));
  await key('Escape');
  expect(vi.mocked(desktop.documentEditor.choose).mock.calls).toEqual([
    ['r1', '1'],
    ['r2', null],
  ]);
  expect(desktop.closeWindow).not.toHaveBeenCalled();

  await show(editorState());
  await key('Escape');
  expect(desktop.closeWindow).toHaveBeenCalledOnce();
});
