/**
 * The editor's larger part, many times the size of a window's page. A page that will surely need it
 * soon can call this early; `MarkdownEditor` loads it by itself.
 */
export const loadRichEditor = () => import('./RichEditor.vue');
