import { app, dialog } from 'electron';
import type { Logger } from '@main/shared/logger';

interface ProcessEndOptions {
  logger: Pick<Logger, 'log' | 'flushSync'>;
  cleanupBeforeQuit: () => Promise<void>;
  isQuitting: () => boolean;
}

/**
 * What ends the process from outside or by a fault: it saves what it can first. Answers how to end it
 * by a fault that left nothing to go on with.
 */
export function installProcessHandlers({
  logger,
  cleanupBeforeQuit,
  isQuitting,
}: ProcessEndOptions): (error: unknown) => void {
  const exit = (code: number): void => {
    // An exit raises none of the app's own notices that write the log.
    logger.flushSync();
    app.exit(code);
  };

  for (const signal of ['SIGTERM', 'SIGINT'] as const) {
    process.on(signal, () => {
      logger.log('INFO', 'App', `${signal} received - attempting graceful shutdown`);
      // A quit that is under way saves more than this road does, and ends the process itself.
      if (isQuitting()) return;
      void cleanupBeforeQuit()
        .catch((error: unknown) =>
          logger.log('ERROR', 'Cleanup', 'The clean-up failed', describe(error)),
        )
        .then(() => exit(0));
    });
  }

  let isFailing = false;
  function endByFault(error: unknown): void {
    const message = 'Uncaught exception - attempting cleanup';
    logger.log('ERROR', 'App', message, describe(error));
    // The clean-up of the first one may meet more of them.
    if (isFailing) return;
    isFailing = true;
    void cleanupBeforeQuit()
      .then(
        () => true,
        () => false,
      )
      .then((isSaved) => {
        dialog.showErrorBox('Lumivane Desktop needs to close', farewell(isSaved));
        exit(1);
      });
  }
  process.on('uncaughtException', endByFault);

  process.on('unhandledRejection', (reason) => {
    logger.log('ERROR', 'App', 'Survived a failure that nothing handled', describe(reason));
  });
  return endByFault;
}

function describe(thrown: unknown): { message: string; stack?: string } | { reason: string } {
  if (!(thrown instanceof Error)) return { reason: String(thrown) };
  const { message, stack } = thrown;
  return { message, stack };
}

export function farewell(isSaved: boolean): string {
  return [
    'Something went wrong and the app has to close.',
    ...(isSaved ? ['Your data has been saved.'] : []),
    'Reopen it to carry on. If this keeps happening, choose Help → Report a Problem after reopening.',
  ].join(' ');
}
