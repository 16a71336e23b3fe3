import { nextTick, reactive, readonly } from 'vue';
import { isTyping, whenTypingRests } from './typing-rest';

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

interface Asked {
  alert: Partial<AlertState>;
  answered: Promise<boolean>;
  answer: (confirmed: boolean) => void;
}

const waiting: Asked[] = [];
let shown: Asked | null = null;
/** One shows, is just closing, or waits until nobody types. */
let isOccupied = false;

function show(alert: Partial<AlertState>): Promise<boolean> {
  const same = [shown, ...waiting].find(
    (other) =>
      other?.alert.type === alert.type &&
      other?.alert.title === alert.title &&
      other?.alert.message === alert.message,
  );
  // Only one of those who ask the same may act on the answer.
  if (same) return alert.type === 'confirm' ? Promise.resolve(false) : same.answered;

  let answer = (_confirmed: boolean): void => {};
  const answered = new Promise<boolean>((resolve) => (answer = resolve));
  waiting.push({ alert, answered, answer });
  if (!isOccupied) showNext();
  return answered;
}

function showNext(): void {
  isOccupied = waiting.length > 0;
  // What answers a press is there at once.
  if (isOccupied && isTyping()) void whenTypingRests().then(showNext);
  else shown = waiting.shift() ?? null;
  if (shown) Object.assign(state, AT_REST, shown.alert, { isVisible: true });
}

function answer(confirmed: boolean): void {
  const answered = shown;
  if (!answered) return;
  shown = null;
  Object.assign(state, AT_REST);
  answered.answer(confirmed);
  // The next one is a card of its own, which the "close" of this one doesn't mean.
  void nextTick(showNext);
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

/**
 * The page's one alert: any of its code asks here, and its `AlertModal` shows the state. One after the other
 * shows, the same text once, and none of them while somebody types.
 */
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
