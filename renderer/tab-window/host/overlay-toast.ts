import type { ToastRequest } from '@common/tabs/records';
import { tabWindowBridge } from '@common/bridge/tab-window-bridge';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { watch } from 'vue';

/** Shows a toast over the tabs' pages, which cover whatever this page draws below the strip. */
export function showOverlayToast(
  message: string,
  { variant = 'info', duration, key }: Omit<ToastRequest, 'message'> = {},
): void {
  if (!message) return;
  tabWindowBridge(window).channels.send('tab-window-toast', {
    message,
    variant,
    ...(Number.isFinite(duration) ? { duration } : {}),
    ...(key ? { key } : {}),
  });
}

/** Hands the toasts that the page's own code raises to the overlay. */
export function forwardToasts(): void {
  const { toasts, hideToast } = useToasts();
  watch(
    () => toasts.value.length,
    () => {
      for (const { id, message, variant, duration } of [...toasts.value]) {
        showOverlayToast(message, { variant, duration });
        hideToast(id);
      }
    },
    { immediate: true, flush: 'sync' },
  );
}
