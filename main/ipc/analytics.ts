import { handle, listen } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';
import { createPendoRelay } from '@main/support/analytics/relay';

export function register(context: Pick<IpcContext, 'logger' | 'primaryWindow'>): void {
  const relay = createPendoRelay({
    getHost() {
      const window = context.primaryWindow();
      return window && !window.isDestroyed() ? window.webContents : null;
    },
    log: (message, data) => context.logger.log('INFO', 'Pendo', message, data),
  });
  handle('pendo-is-host', ({ sender }) => relay.isHost(sender));
  listen('pendo-host-ready', ({ sender }) => void relay.hostReady(sender));
  listen('pendo-relay', (_event, payload) => void relay.relay(payload));
}
