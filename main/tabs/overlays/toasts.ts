import { messageOf } from '@common/errors/message-of';
import type { ContentSize } from '@common/bridge/overlays';
import { TOAST_OVERLAY } from '@common/tabs/overlay-limits';
import type { OverlayToast, ToastRow } from '@common/tabs/records';
import type { TabWindowParts } from '../parts';
import { createOverlayView, type OverlayView } from './overlay-view';
import { placeToasts, toViewSize } from './placement';
import { normalizeToast } from './toast-request';

export interface ToastOverlayManager {
  readonly overlay: OverlayView;
  /** The toast's id; null when there is nothing to say or no window to say it in. */
  show(toast: OverlayToast): number | null;
  /** The toast with that key goes. */
  hide(key: string): void;
  clear(): void;
  destroy(): void;
}

interface Toast extends Pick<Required<OverlayToast>, 'message' | 'variant' | 'key' | 'action'> {
  readonly id: number;
  /** Dismisses it. */
  timer?: NodeJS.Timeout;
}

const DEFAULT_SIZE = { width: TOAST_OVERLAY.DEFAULT_WIDTH, height: TOAST_OVERLAY.DEFAULT_HEIGHT };

export function createToastOverlayManager(parts: TabWindowParts): ToastOverlayManager {
  /** The oldest first. */
  let toasts: Toast[] = [];
  let lastId = 0;
  /** As its page last drew the stack. */
  let size: ContentSize = DEFAULT_SIZE;

  const overlay = createOverlayView(parts, {
    name: 'toast-overlay',
    takesFocus: false,
    idleDestroyMs: TOAST_OVERLAY.IDLE_DESTROY_MS,
    computeBounds() {
      const area = parts.overlays.contentArea();
      return area && placeToasts(area, size, parts.downloads.dockedHeight());
    },
    // The page says nothing about a size that stays, so the last one counts as long as it lives.
    onCreated: () => (size = DEFAULT_SIZE),
    onReady: sendToasts,
    messages: {
      'toast-overlay-size'(reported) {
        size = toViewSize(reported) ?? size;
        overlay.reposition();
      },
      'toast-overlay-dismiss'({ id }) {
        remove((toast) => toast.id === id);
        parts.focus.focusActiveTab();
      },
      'toast-overlay-action': ({ id }) => void runAction(id),
    },
  });

  function sendToasts(): void {
    const rows = toasts.map(({ id, message, variant, action }): ToastRow => ({
      id,
      message,
      variant,
      actionLabel: action?.label ?? null,
    }));
    overlay.send('toast-overlay-update', { theme: parts.overlays.overlayTheme(), toasts: rows });
  }

  function sync(): void {
    if (toasts.length === 0) return overlay.detach();
    if (!overlay.isOpen && overlay.attach()) parts.overlays.raiseOverlays();
    sendToasts();
  }

  function remove(isGone: (toast: Toast) => boolean): void {
    const gone = toasts.filter(isGone);
    if (gone.length === 0) return;
    for (const { timer } of gone) clearTimeout(timer);
    toasts = toasts.filter((toast) => !gone.includes(toast));
    sync();
  }

  async function runAction(id: number): Promise<void> {
    const action = toasts.find((toast) => toast.id === id)?.action;
    if (!action) return;
    remove((toast) => toast.id === id);
    parts.focus.focusActiveTab();
    try {
      await action.run();
    } catch (error) {
      const message = messageOf(error);
      parts.log('ERROR', 'toast-overlay: action failed', { error: message });
    }
  }

  return {
    overlay,

    show(request) {
      const asked = normalizeToast(request);
      if (!asked || !parts.window) return null;
      const { duration, ...content } = asked;
      const replaced = toasts.find(({ key }) => key !== null && key === content.key);
      const toast: Toast = Object.assign(replaced ?? { id: ++lastId }, content);
      if (!replaced) toasts.push(toast);
      for (const { timer } of toasts.slice(0, -TOAST_OVERLAY.MAX_TOASTS)) clearTimeout(timer);
      toasts = toasts.slice(-TOAST_OVERLAY.MAX_TOASTS);

      clearTimeout(toast.timer);
      const dismiss = (): void => remove((shown) => shown === toast);
      toast.timer = duration > 0 ? setTimeout(dismiss, duration) : undefined;
      sync();
      return toast.id;
    },
    hide: (key) => remove((toast) => Boolean(key) && toast.key === key),
    clear: () => remove(() => true),
    destroy() {
      for (const { timer } of toasts) clearTimeout(timer);
      toasts = [];
      overlay.destroy();
    },
  };
}
