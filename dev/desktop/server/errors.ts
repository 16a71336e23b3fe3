import { observeDesktop } from '../controls';
import type { PageError } from '../electron/core/pages/page-console';
import { pageName } from '../page-name';

/**
 * Writes to the terminal, at once, what else only the app's log file would tell after a while, or
 * a page's developer tools to whoever has them open.
 */
export function tellErrors(): void {
  process.on('uncaughtExceptionMonitor', (error) => {
    // Without a listener Node prints the error itself.
    if (process.listenerCount('uncaughtException') > 0)
      console.error('Uncaught in the main process:', error);
  });
  process.on('unhandledRejection', (reason) => {
    console.error('Unhandled rejection in the main process:', reason);
  });
  observeDesktop(({ topic, detail }) => {
    if (topic !== 'page-error') return;
    const { url, text } = detail as PageError;
    console.error(`Error in the page "${pageName(url)}": ${text}`);
  });
}
