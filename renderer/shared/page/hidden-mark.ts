/** Animations stand still while nobody sees them: the stylesheet asks for this mark. */
export function markWhileHidden(): void {
  const mark = (): void => {
    if (document.hidden) document.documentElement.dataset.hidden = 'true';
    else delete document.documentElement.dataset.hidden;
  };
  mark();
  document.addEventListener('visibilitychange', mark);
}
