import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { isEditablePasteTarget } from '@common/tabs/paste-target';
import { onBeforeUnmount, onMounted } from 'vue';

/** A link of an account's site that is pasted where no text goes opens in a tab. */
function onTabBarPaste(event: ClipboardEvent): void {
  if (!event.isTrusted) return;
  const [target] = event.composedPath();
  if (isEditablePasteTarget(target instanceof Node ? target : null)) return;
  // Whoever makes use of the paste itself says so by then.
  setTimeout(() => {
    if (!event.defaultPrevented) tabWindowBridge(window).channels.send('tab-bar-paste-link');
  });
}

export function useLinkPaste(): void {
  onMounted(() => document.addEventListener('paste', onTabBarPaste, true));
  onBeforeUnmount(() => document.removeEventListener('paste', onTabBarPaste, true));
}
