import { Notification, type NotificationConstructorOptions } from 'electron';
import { getWindowIconPath } from './app-icon';

/** A notification that nobody holds loses its handlers. */
const shown = new Set<Notification>();

/** To merge into a notification's options. macOS shows the app's icon by itself. */
export function withAppIcon(): { icon?: string } {
  return process.platform === 'darwin' ? {} : { icon: getWindowIconPath() };
}

/** Shows a notification of the system, where it has them; with the app's icon unless one is given. */
export function showNotification(
  options: NotificationConstructorOptions,
  onClick?: () => void,
  /** Hears the index of a button that was pressed. */
  onAction?: (index: number) => void,
): void {
  if (!Notification.isSupported()) return;
  // Pages name the icon also when they have none.
  const { icon = withAppIcon().icon, ...others } = options;
  const notification = new Notification({ ...others, ...(icon && { icon }) });
  shown.add(notification);
  const release = (): void => void shown.delete(notification);
  notification.once('close', release);
  notification.once('failed', release);
  notification.once('click', () => {
    release();
    onClick?.();
  });
  notification.once('action', (details, index) => {
    release();
    onAction?.(
      typeof details === 'object' && 'actionIndex' in details ? details.actionIndex : index,
    );
  });
  notification.show();
}
