/** What a layer can be opened from and belong to: a dialog, or another layer. */
const OWNERS = '[aria-modal="true"], [data-picker-layer]';

/**
 * A layer is drawn at the end of the page, where screen readers leave it out while a dialog is open.
 * The dialog claims it for as long as the signal lasts.
 */
export function claimLayer(layer: HTMLElement, openedFrom: Element | null, signal: AbortSignal) {
  const owner = openedFrom?.closest(OWNERS);
  if (!owner) return;
  const claimed = () => owner.getAttribute('aria-owns')?.split(' ') ?? [];
  owner.setAttribute('aria-owns', [...claimed(), layer.id].join(' '));
  signal.addEventListener('abort', () => {
    const others = claimed().filter((id) => id !== layer.id);
    if (others.length) owner.setAttribute('aria-owns', others.join(' '));
    else owner.removeAttribute('aria-owns');
  });
}
