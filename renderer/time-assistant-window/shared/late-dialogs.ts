import { isModalOpen } from '@shared/kit/dialogs/layers';
import { whenTypingRests } from '@shared/page/typing-rest';
import { nextTick } from 'vue';

/** One after the other: each would close the one before. */
let turn: Promise<unknown> = Promise.resolve();

/**
 * Opens a dialog whose reason took a while. What is open by then stays, for somebody may be writing in it;
 * `open` decides whether it is still wanted afterwards.
 */
export function openOnceFree(open: () => void): Promise<void> {
  const opened = turn.then(async () => {
    do {
      await whenClosed();
      await whenTypingRests();
    } while (isModalOpen());
    open();
    await nextTick();
  });
  // One that can't be opened doesn't hold back those after it.
  turn = opened.catch(() => undefined);
  return opened;
}

async function whenClosed(): Promise<void> {
  // What was answered just now is still being taken away.
  await nextTick();
  if (!isModalOpen()) return;
  await new Promise<void>((resolve) => {
    const changes = new MutationObserver(() => {
      if (isModalOpen()) return;
      changes.disconnect();
      resolve();
    });
    changes.observe(document.body, { childList: true, subtree: true });
  });
}
