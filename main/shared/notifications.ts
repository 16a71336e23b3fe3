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
): void {
  if (!Notification.isSupported()) return;
  const notification = new Notification({ ...withAppIcon(), ...options });
  shown.add(notification);
  notification.once('close', () => shown.delete(notification));
  notification.once('click', () => {
    shown.delete(notification);
    onClick?.();
  });
  notification.show();
}
