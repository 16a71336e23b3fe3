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

/** On Linux a middle click pastes, also one that closes a tab. */
function onMouseup(event: MouseEvent): void {
  const isText = event.target instanceof Node && isEditablePasteTarget(event.target);
  if (event.button === 1 && !isText) event.preventDefault();
}

export function useLinkPaste(): void {
  onMounted(() => {
    document.addEventListener('paste', onTabBarPaste, true);
    document.addEventListener('mouseup', onMouseup, true);
  });
  onBeforeUnmount(() => {
    document.removeEventListener('paste', onTabBarPaste, true);
    document.removeEventListener('mouseup', onMouseup, true);
  });
}
