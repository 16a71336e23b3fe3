import { disableAutoUnmount, enableAutoUnmount } from '@vue/test-utils';
import { setActivePinia } from 'pinia';
import { afterAll, afterEach } from 'vitest';

/*
 * Test files follow each other in one window. What a test mounts ends with it, since it would go on hearing
 * events, and the next file finds the window as this one did: empty, with nobody listening.
 */
disableAutoUnmount();
enableAutoUnmount(afterEach);
afterAll(() => setActivePinia(undefined));

if (typeof document !== 'undefined') {
  // This window has none of its own, and nothing to draw first.
  window.requestIdleCallback ??= (act) => {
    queueMicrotask(() => act({ didTimeout: false, timeRemaining: () => 50 }));
    return 0;
  };
  window.cancelIdleCallback ??= () => {};
  for (const target of [window, document]) forgetListeners(target);
  afterAll(() => {
    localStorage.clear();
    sessionStorage.clear();
    for (const element of [document.documentElement, document.body]) {
      for (const name of element.getAttributeNames()) element.removeAttribute(name);
    }
    document.head.replaceChildren();
    document.body.replaceChildren();
  });
}

function forgetListeners(target: EventTarget): void {
  const { addEventListener: listen } = target;
  const heard: Parameters<typeof listen>[] = [];
  target.addEventListener = (...event: Parameters<typeof listen>) => {
    heard.push(event);
    listen.apply(target, event);
  };
  afterAll(() => {
    target.addEventListener = listen;
    for (const event of heard) target.removeEventListener(...event);
  });
}
