import { post } from '../channel';
import type { PageChannel } from '../channel';

const world = 'title';
const binding = 'tellTitle';

/** Runs inside the page, so it may use nothing from outside itself. */
function watchTitle(name: string): void {
  if (window !== window.top) return;
  const tell = (globalThis as unknown as Record<string, (title: string) => void>)[name];
  addEventListener('DOMContentLoaded', () => {
    tell?.(document.title);
    const observer = new MutationObserver(() => tell?.(document.title));
    if (document.head)
      observer.observe(document.head, { childList: true, characterData: true, subtree: true });
  });
}

/** The browser doesn't tell when a page changes its title, so a script beside the page does. */
export function followTitle(channel: PageChannel, changed: (title: string) => void): void {
  channel.on('Runtime.bindingCalled', ({ name, payload }: { name: string; payload: string }) => {
    if (name === binding) changed(payload);
  });
  post(channel, 'Runtime.addBinding', { name: binding, executionContextName: world });
  post(channel, 'Page.addScriptToEvaluateOnNewDocument', {
    source: `(${String(watchTitle)})(${JSON.stringify(binding)})`,
    worldName: world,
  });
}
