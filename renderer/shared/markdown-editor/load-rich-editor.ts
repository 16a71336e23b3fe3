import { shallowRef } from 'vue';
import type RichEditor from './RichEditor.vue';

/** The editor's larger part, many times the size of a window's page; undefined until it is loaded. */
export const richEditor = shallowRef<typeof RichEditor>();

/** `MarkdownEditor` calls this by itself; a page that will surely need the text soon can do so early. */
export async function loadRichEditor(): Promise<void> {
  richEditor.value ??= (await import('./RichEditor.vue')).default;
}
