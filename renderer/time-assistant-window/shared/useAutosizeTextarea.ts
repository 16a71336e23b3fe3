import { nextTick, onMounted, watch, type Ref } from 'vue';

const UNKNOWN_LINE_HEIGHT = 24;

/** Keeps a text field as high as its text, up to some rows; from there on it scrolls. */
export function useAutosizeTextarea(
  textarea: Readonly<Ref<HTMLTextAreaElement | null | undefined>>,
  text: () => string,
  { maxRows = 8 }: { maxRows?: number } = {},
): { resize: () => void } {
  function resize(): void {
    if (textarea.value) fit(textarea.value, maxRows);
  }

  watch([text, textarea], () => nextTick(resize), { flush: 'post' });
  onMounted(resize);

  return { resize };
}

function fit(element: HTMLTextAreaElement, maxRows: number): void {
  const style = getComputedStyle(element);
  const length = (name: string): number => Number.parseFloat(style.getPropertyValue(name)) || 0;
  const borders = length('border-top-width') + length('border-bottom-width');
  const frame = length('padding-top') + length('padding-bottom') + borders;
  const lineHeight = length('line-height') || 1.5 * length('font-size') || UNKNOWN_LINE_HEIGHT;
  const limit = Math.round(lineHeight * maxRows + frame);

  element.style.height = 'auto';
  // A hidden field has no height to measure.
  if (!element.scrollHeight) return;
  const isBorderBox = style.boxSizing === 'border-box';
  const needed = element.scrollHeight + (isBorderBox ? borders : 0);
  element.style.height = `${Math.min(needed, limit)}px`;
  element.style.overflowY = needed > limit ? 'auto' : 'hidden';
}
