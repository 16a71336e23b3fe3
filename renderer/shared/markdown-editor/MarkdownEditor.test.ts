import { createTestBridge } from '@shared/testing/bridge';
import { mount } from '@vue/test-utils';
import { expect, it, vi } from 'vitest';
import { withSettledImage, type ImageUploadOutcome } from './images/image-uploads';
import { ref } from 'vue';
import MarkdownEditor from './MarkdownEditor.vue';

// It never arrives.
vi.mock('./load-rich-editor', () => ({
  richEditor: ref(),
  loadRichEditor: vi.fn(),
}));

it('leaves an image to its host when it goes before it could show it', async () => {
  createTestBridge({
    apiRequest: async () => ({
      status: 200,
      statusText: '',
      headers: { 'content-type': 'application/json' },
      body: '{"url":"https://x/plan.png"}',
    }),
  });
  const imageUploadFinished = vi.fn<(outcome: ImageUploadOutcome) => void>();
  let text = 'See';
  const editor = mount(MarkdownEditor, {
    props: {
      modelValue: text,
      'onUpdate:modelValue': (markdown) => (text = markdown),
      imageUploadFinished,
    },
  });
  editor.vm.insertImageFiles([new File(['dot'], 'plan [2].png', { type: 'image/png' })]);
  editor.unmount();
  await vi.waitFor(() => expect(imageUploadFinished).toHaveBeenCalled());
  const [[outcome] = []] = imageUploadFinished.mock.calls;
  expect(outcome?.applied).toBe(false);
  expect(outcome && withSettledImage(text, outcome)).toBe(
    'See\n\n![plan \\[2\\]\\.png](https://x/plan.png)',
  );
});

it('tells of Ctrl+Enter once a press, and not of one that is held since before', () => {
  const onMetaEnter = vi.fn();
  const editor = mount(MarkdownEditor, { props: { onMetaEnter } });
  const press = (repeat: boolean) =>
    window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true, repeat }));
  press(true);
  expect(onMetaEnter).not.toHaveBeenCalled();
  press(false);
  expect(onMetaEnter).toHaveBeenCalledOnce();
  editor.unmount();
});
