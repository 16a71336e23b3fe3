import { isLookingAway } from '@shared/page/looking-away';

/** What has the focus again when the person comes back from another window. */
let left: EventTarget | null = null;

document.addEventListener('focusout', (event) => {
  left = isLookingAway(event) ? event.target : null;
});

/**
 * Scrolls what the keyboard has just gone to clear of the heads that stand over the list: by itself, the
 * browser takes what lies under them for seen. How much they cover is the `scroll-margin` of the control or
 * the `scroll-padding` of the list. Whoever comes back finds the list as they left it.
 */
export function showFocused({ target }: FocusEvent): void {
  if (!(target instanceof Element) || !target.matches(':focus-visible') || target === left) return;
  target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}
