import { pageBridge } from './page-bridge';
import { useLogger } from './useLogger';

const savers = new Set<() => unknown>();

/**
 * Has this called when the app quits, which waits two seconds for all pages together. Answers how to
 * take it back. The app asks the Timer, the notepad, Settings, the log forms and Quick Add Task.
 */
export function saveBeforeQuit(save: () => unknown): () => void {
  savers.add(save);
  return () => void savers.delete(save);
}

/** Tells the app once everything is saved: at once on a page with nothing to save. */
export function answerQuit(logName: string): void {
  async function run(save: () => unknown): Promise<void> {
    try {
      await save();
    } catch (error) {
      const data = { error: String(error) };
      void useLogger().error(logName, 'Could not save before quitting', data);
    }
  }

  pageBridge().onGracefulShutdown?.(() => {
    void Promise.all([...savers].map(run)).then(() =>
      pageBridge().notifyGracefulShutdownComplete?.(),
    );
  });
}
