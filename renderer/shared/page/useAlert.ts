import { reactive, readonly } from 'vue';

export type AlertType = 'alert' | 'confirm' | 'error';
/** Empty: the tone follows from the type. */
export type AlertTone = '' | 'danger' | 'success' | 'info' | 'warning';

interface AlertState {
  isVisible: boolean;
  type: AlertType;
  title: string;
  message: string;
  confirmText: string;
  cancelText: string;
  isDanger: boolean;
  tone: AlertTone;
}

interface ConfirmOptions {
  title?: string;
  confirmText?: string;
  cancelText?: string;
  isDanger?: boolean;
  tone?: AlertTone;
}

const AT_REST: Readonly<AlertState> = {
  isVisible: false,
  type: 'alert',
  title: '',
  message: '',
  confirmText: 'OK',
  cancelText: 'Cancel',
  isDanger: false,
  tone: '',
};

const state = reactive<AlertState>({ ...AT_REST });
let answerCaller: ((confirmed: boolean) => void) | null = null;

function show(alert: Partial<AlertState>): Promise<boolean> {
  // Whoever asked what is now replaced on the screen must not wait for ever.
  answer(false);
  Object.assign(state, AT_REST, alert, { isVisible: true });
  return new Promise((resolve) => {
    answerCaller = resolve;
  });
}

function answer(confirmed: boolean): void {
  const resolve = answerCaller;
  answerCaller = null;
  Object.assign(state, AT_REST);
  resolve?.(confirmed);
}

/** Resolves true for "OK", false when dismissed. */
function showAlert(
  message: string,
  title = '',
  { tone = '' }: { tone?: AlertTone } = {},
): Promise<boolean> {
  return show({ type: 'alert', message, title, tone });
}

function showError(
  message: string,
  title = '',
  { tone = '' }: { tone?: AlertTone } = {},
): Promise<boolean> {
  return show({ type: 'error', message, title, tone });
}

function showConfirm(message: string, options: ConfirmOptions = {}): Promise<boolean> {
  return show({ type: 'confirm', confirmText: 'Confirm', ...options, message });
}

/** The page's one alert: any of its code asks here, and its `AlertModal` shows the state. */
export function useAlert() {
  return {
    alertState: readonly(state),
    showAlert,
    showError,
    showConfirm,
    handleConfirm: () => answer(true),
    handleCancel: () => answer(false),
    /** Comes after either answer; alone it counts as dismissing. */
    closeAlert: () => answer(false),
  };
}
