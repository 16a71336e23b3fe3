import { onPage } from './navigation';

/** In narrow windows the navigation lies over the page until something is chosen. */
export function startMenu(): void {
  const show = (isOpen: boolean): void => {
    document.body.classList.toggle('menu-open', isOpen);
    menuButton()?.setAttribute('aria-expanded', String(isOpen));
    if (isOpen) document.querySelector<HTMLElement>('#side a')?.focus();
  };
  const isOpen = (): boolean => document.body.classList.contains('menu-open');
  document.addEventListener('click', ({ target }) => {
    const isButton = target instanceof Element && target.closest('[data-menu]') !== null;
    if (isButton || isOpen()) show(isButton && !isOpen());
  });
  document.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape' || !isOpen()) return;
    show(false);
    menuButton()?.focus();
  });
  onPage(() => show(false));
}

function menuButton(): HTMLElement | null {
  return document.querySelector<HTMLElement>('[data-menu]');
}
