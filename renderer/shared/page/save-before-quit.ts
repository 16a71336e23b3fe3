import { pageBridge } from './page-bridge';
import { useLogger } from './useLogger';

type Savers = Set<() => unknown>;

const savers: Savers = new Set();
const textSavers: Savers = new Set();
let hasJoined = false;

/**
 * Has this called when the app quits, which waits two seconds for all pages together. Answers how to
 * take it back.
 */
export const saveBeforeQuit = (save: () => unknown): (() => void) => join(savers, save);

/**
 * Has this called when somebody wants to quit, who is then asked about texts that the disk refuses. They
 * may stay after all.
 */
export function saveBeforeQuitQuestion(save: () => unknown): () => void {
  if (textSavers.size === 0) pageBridge().joinSaveTexts?.();
  return join(textSavers, save);
}

function join(group: Savers, save: () => unknown): () => void {
  group.add(save);
  if (!hasJoined) joinQuit();
  return () => void group.delete(save);
}

/** From now on the app asks this page before it quits, and waits for its answer. */
function joinQuit(): void {
  hasJoined = true;
  const page = pageBridge();
  const runAll = (group: Savers): Promise<void[]> => Promise.all([...group].map(run));
  page.onGracefulShutdown?.(
    () => void runAll(savers).then(() => page.notifyGracefulShutdownComplete?.()),
  );
  page.onSaveTexts?.(() => void runAll(textSavers).then(() => page.notifyTextsSaved?.()));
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
