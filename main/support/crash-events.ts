import type { Logger } from '@main/shared/logger';
import type { App } from 'electron';

/** Records in the log when a page or another process of the app dies. */
export function attach(app: App, { log }: Pick<Logger, 'log'>): void {
  app.on('render-process-gone', (_event, _page, { reason, exitCode }) =>
    log('WARN', 'Crash', 'Render process gone', { reason, exitCode }),
  );
  app.on('child-process-gone', (_event, { type, reason, exitCode, name }) =>
    log('WARN', 'Crash', 'Child process gone', { type, reason, exitCode, name }),
  );
}
