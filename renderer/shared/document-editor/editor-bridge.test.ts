import type { DocumentEditorState } from '@common/document-editor/records';
import { createTestBridge } from '@shared/testing/bridge';
import { editedFile, editorState } from '@shared/testing/document-editor';
import { flushPromises, mount } from '@vue/test-utils';
import { afterEach, expect, it, vi } from 'vitest';
import { defineComponent, h } from 'vue';
import { askEditor, useEditorState } from './editor-bridge';

afterEach(() => vi.unstubAllGlobals());

const Follower = defineComponent({
  setup: () => ({ state: useEditorState() }),
  render: () => h('p'),
});

it('prefers what was announced to an older answer, and whole states to others', async () => {
  let answer = (_state: DocumentEditorState): void => {};
  const asked = new Promise<DocumentEditorState>((resolve) => (answer = resolve));
  const { emit } = createTestBridge({ documentEditor: { getState: () => asked } });
  const follower = mount(Follower);
  const { vm } = follower;
  const [plan, notes] = [editedFile(), editedFile({ id: 'notes' })];
  emit('document-editor:state', editorState({ entries: [plan, notes] }));
  answer(editorState());
  await flushPromises();
  emit('document-editor:state', {} as DocumentEditorState);
  expect(vm.state?.entries).toEqual([plan, notes]);

  const changed = { ...notes, progress: 0.5 };
  emit('document-editor:state', editorState({ entries: [changed, { ...plan }] }));
  expect(vm.state?.entries).toEqual([changed, plan]);
  expect(vm.state?.entries[1]).toBe(plan);
  follower.unmount();
  emit('document-editor:state', editorState());
  expect(vm.state?.entries).toHaveLength(2);
});

it('answers with a sentence whatever fails', async () => {
  createTestBridge({ documentEditor: { openFolder: () => Promise.reject(new Error('No disk.')) } });
  const answers = [
    await askEditor(({ openFolder }) => openFolder?.()),
    // Nothing answers the test's request.
    await askEditor(({ finish }) => finish?.('plan')),
  ];
  expect(answers).toEqual([
    { success: false, error: 'No disk.' },
    { success: false, error: 'This build cannot do that.' },
  ]);
});
