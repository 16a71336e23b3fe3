/**
 * Scrolls what the keyboard has just gone to clear of the heads that stand over the list: by itself, the
 * browser takes what lies under them for seen. How much they cover is the `scroll-margin` of the control or
 * the `scroll-padding` of the list.
 */
export function showFocused({ target }: FocusEvent): void {
  if (!(target instanceof Element) || !target.matches(':focus-visible')) return;
  target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
