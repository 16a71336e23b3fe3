import './dragged-card.css';

/**
 * Shows that a card is being dragged, and keeps the pointer off the others that it passes over. Gives
 * the function that puts it down.
 */
export function liftCard(card: Element | null, cursor: string): () => void {
  // A cursor on the page itself would have every element styled anew.
  const cover = document.createElement('div');
  Object.assign(cover.style, { position: 'fixed', inset: '0', zIndex: '100', cursor });
  card?.parentElement?.append(cover);
  // What is fixed to the window ends the wheel's way to the canvas.
  const canvas = cover.closest('.day-canvas');
  const scroll = ({ deltaX, deltaY }: WheelEvent) => canvas?.scrollBy(deltaX, deltaY);
  cover.addEventListener('wheel', scroll, { passive: true });
  card?.toggleAttribute('data-dragged', true);
  return () => {
    cover.remove();
    card?.removeAttribute('data-dragged');
  };
}
