import { pageBridge } from './page-bridge';
import { useLogger } from './useLogger';

const savers = new Set<() => unknown>();
let hasJoined = false;

/**
 * Has this called when the app quits, which waits two seconds for all pages together. Answers how to
 * take it back.
 */
export function saveBeforeQuit(save: () => unknown): () => void {
  savers.add(save);
  if (!hasJoined) joinQuit();
  return () => void savers.delete(save);
}

/** From now on the app asks this page before it quits, and waits for its answer. */
function joinQuit(): void {
  hasJoined = true;
  const page = pageBridge();
  page.onGracefulShutdown?.(() => {
    void Promise.all([...savers].map(run)).then(() => page.notifyGracefulShutdownComplete?.());
  });
  page.joinGracefulShutdown?.();
}

async function run(save: () => unknown): Promise<void> {
  try {
    await save();
  } catch (error) {
    const data = { page: document.title, error: String(error) };
    void useLogger().error('Quit', 'Could not save before quitting', data);
  }
}
