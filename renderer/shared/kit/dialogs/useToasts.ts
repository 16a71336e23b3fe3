import type { ToastVariant } from '@common/tabs/records';
import { ref } from 'vue';

interface ToastAction {
  label: string;
  onClick?: () => void;
}

export interface Toast {
  id: number;
  message: string;
  variant: ToastVariant;
  action: ToastAction | null;
  /** Milliseconds; 0 or less keeps the toast until it is dismissed. */
  duration: number;
  visible: true;
}

type ToastOptions = Partial<Pick<Toast, 'variant' | 'action' | 'duration'>>;

const toasts = ref<Toast[]>([]);
let nextId = 0;

function showToast({
  message,
  variant = 'info',
  duration = 5000,
  action = null,
}: ToastOptions & { message: string }): number {
  const id = nextId++;
  toasts.value.push({ id, message, variant, action, duration, visible: true });
  if (duration > 0) setTimeout(() => hideToast(id), duration);
  return id;
}

function hideToast(id: number): void {
  toasts.value = toasts.value.filter((toast) => toast.id !== id);
}

const showAs =
  (variant: ToastVariant) =>
  (message: string, options: ToastOptions = {}) =>
    showToast({ message, variant, ...options });

/** The page's short messages: one list, oldest first, shared by every caller. */
export function useToasts() {
  return {
    toasts,
    showToast,
    hideToast,
    success: showAs('success'),
    error: showAs('error'),
    info: showAs('info'),
    warning: showAs('warning'),
  };
}
