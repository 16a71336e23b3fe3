import { TOAST_OVERLAY } from '@common/tabs/overlay-limits';
import type { OverlayToast, ToastVariant } from '@common/tabs/records';

const MAX_KEY_LENGTH = 64;
const VARIANTS: readonly ToastVariant[] = ['success', 'error', 'warning', 'info'];

type CleanToast = Required<OverlayToast>;

/** What was asked for, within the limits; null when it says nothing. */
export function normalizeToast(request: OverlayToast | null | undefined): CleanToast | null {
  const message = cleanText(request?.message, TOAST_OVERLAY.MAX_MESSAGE_LENGTH);
  if (!request || !message) return null;
  const { variant, duration, key, action } = request;
  return {
    message,
    variant: VARIANTS.find((known) => known === variant) ?? 'info',
    duration: cleanDuration(duration),
    key: (typeof key === 'string' && key.slice(0, MAX_KEY_LENGTH)) || null,
    action: cleanAction(action),
  };
}

// Toasts also come from pages, so the types are a promise only.

function cleanText(text: unknown, maxLength: number): string {
  return typeof text === 'string' ? text.trim().slice(0, maxLength) : '';
}

function cleanDuration(duration: unknown): number {
  const { DEFAULT_DURATION_MS, MAX_DURATION_MS } = TOAST_OVERLAY;
  const isDuration = typeof duration === 'number' && duration >= 0;
  return isDuration ? Math.round(Math.min(duration, MAX_DURATION_MS)) : DEFAULT_DURATION_MS;
}

function cleanAction(action: OverlayToast['action']): CleanToast['action'] {
  const label = cleanText(action?.label, TOAST_OVERLAY.MAX_ACTION_LABEL_LENGTH);
  return action && label && typeof action.run === 'function' ? { label, run: action.run } : null;
}
