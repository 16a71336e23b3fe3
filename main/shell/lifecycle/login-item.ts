import { messageOf } from '@common/errors/message-of';
import type { Outcome } from '@common/shell/records';
import type { Logger } from '@main/shared/logger';
import { isLoginItemEnabled, renewLoginItem, setLoginItem } from './login-item-system';

type Log = Pick<Logger, 'log'>;

export async function setAutoLaunch(value: boolean, { log }: Log): Promise<Outcome> {
  try {
    await setLoginItem(value);
    log('INFO', 'AutoLaunch', `Start on system launch ${value ? 'enabled' : 'disabled'}`);
    return { success: true };
  } catch (error) {
    const message = messageOf(error);
    log('WARN', 'AutoLaunch', 'Could not update the OS login item', { value, error: message });
    return { success: false, error: message };
  }
}

type Reconciliation = { changed: boolean; adopted?: boolean; error?: string };

/** Users switch login items off in the system's own settings: the saved setting follows. */
export async function reconcileAutoLaunch(
  saved: unknown,
  { log }: Log,
  { save }: { save?: (patch: { startOnLaunch: boolean }) => Promise<unknown> } = {},
): Promise<Reconciliation> {
  try {
    const actual = await isLoginItemEnabled();
    if (actual) await renewLoginItem();
    if (actual === Boolean(saved)) return { changed: false };
    log('INFO', 'AutoLaunch', 'Login item differs from the saved setting; adopting the OS state', {
      saved,
      actual,
    });
    await save?.({ startOnLaunch: actual });
    return { changed: true, adopted: actual };
  } catch (error) {
    const message = messageOf(error);
    log('WARN', 'AutoLaunch', 'Could not reconcile the OS login item', { error: message });
    return { changed: false, error: message };
  }
}
