import { expect, it, vi } from 'vitest';
import { useAlert } from './useAlert';

const { alertState, showAlert, showConfirm, showError, handleConfirm, handleCancel, closeAlert } =
  useAlert();

it('answers the waiting caller once, and rests again', async () => {
  const answer = showConfirm('Remove it?', { isDanger: true });
  expect(alertState).toMatchObject({
    isVisible: true,
    type: 'confirm',
    message: 'Remove it?',
    confirmText: 'Confirm',
    cancelText: 'Cancel',
    isDanger: true,
  });
  handleConfirm();
  closeAlert();
  expect(await answer).toBe(true);
  expect(alertState).toMatchObject({ isVisible: false, message: '', isDanger: false });
});

it('shows one after the other, and the same only once', async () => {
  const question = showConfirm('Delete "Alpha"?');
  const failure = showError('No connection.', 'Trouble', { tone: 'warning' });
  const sameFailure = showError('No connection.', 'Trouble');
  expect(await showConfirm('Delete "Alpha"?')).toBe(false);
  expect(alertState).toMatchObject({ type: 'confirm', message: 'Delete "Alpha"?' });

  handleConfirm();
  closeAlert();
  expect(await question).toBe(true);
  await vi.waitFor(() =>
    expect(alertState).toMatchObject({ type: 'error', title: 'Trouble', tone: 'warning' }),
  );
  handleCancel();
  closeAlert();
  expect(await Promise.all([failure, sameFailure])).toEqual([false, false]);

  const closed = showAlert('Third.');
  await vi.waitFor(() => expect(alertState.message).toBe('Third.'));
  closeAlert();
  expect(await closed).toBe(false);
});

it('waits while somebody types, but not when they press something', async () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<input /><button></button>';
  const press = (selector: string, key: string, more = {}) =>
    document
      .querySelector(selector)
      ?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, ...more }));

  press('input', 'a');
  void showError('Late.');
  await vi.advanceTimersByTimeAsync(900);
  press('input', 'b');
  await vi.advanceTimersByTimeAsync(900);
  expect(alertState.isVisible).toBe(false);
  await vi.advanceTimersByTimeAsync(100);
  expect(alertState.message).toBe('Late.');
  closeAlert();
  await vi.runAllTimersAsync();

  for (const pressed of [
    () => press('input', 'Enter'),
    () => press('input', 'w', { ctrlKey: true }),
    () => press('button', ' '),
    () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true })),
  ]) {
    press('input', 'c');
    pressed();
    void showConfirm('Delete it?');
    expect(alertState.isVisible).toBe(true);
    closeAlert();
    await vi.runAllTimersAsync();
  }
  vi.useRealTimers();
});
