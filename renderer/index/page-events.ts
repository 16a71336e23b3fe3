import { onScopeDispose } from 'vue';

/** Events of the page's window, without data: components that don't know each other meet in them. */
type PageEvent =
  'enter-compact-mode' | 'exit-compact-mode' | 'show-add-timer-modal' | 'hide-all-tooltips';

export function sendPageEvent(name: PageEvent): void {
  window.dispatchEvent(new Event(name));
}

/** For as long as the calling component lives. */
export function onPageEvent(name: PageEvent, listener: () => void): void {
  window.addEventListener(name, listener);
  onScopeDispose(() => window.removeEventListener(name, listener));
}
