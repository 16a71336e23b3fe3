import { expect, it } from 'vitest';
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

it('answers false to whoever is replaced or dismissed', async () => {
  const replaced = showConfirm('First?');
  const shown = showError('Second.', 'Trouble', { tone: 'warning' });
  expect(await replaced).toBe(false);
  expect(alertState).toMatchObject({ type: 'error', title: 'Trouble', tone: 'warning' });
  handleCancel();
  expect(await shown).toBe(false);

  const closed = showAlert('Third.');
  closeAlert();
  expect(await closed).toBe(false);
});
