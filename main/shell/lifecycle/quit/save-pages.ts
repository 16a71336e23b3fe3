import { isOwnPage, listen, sendToPage } from '@main/shared/registration';
import { withinTime } from '@main/shared/time-limit';
import { localPageName } from '@main/shared/windows/local-page';
import type { WebContents } from 'electron';
import type { RunningApp } from '../running-app';

/** For all pages together. */
const PAGES_LIMIT_MS = 2000;

/**
 * Has the pages save that joined for it, before they are closed. Each answers once it has; a page that
 * has ended needs no waiting for.
 */
export function createPageSaving({ logger }: Pick<RunningApp, 'logger'>): () => Promise<void> {
  const joined = new Set<WebContents>();
  const waiting = new Map<WebContents, () => void>();
  listen('graceful-shutdown-join', ({ sender }) => {
    if (joined.has(sender)) return;
    joined.add(sender);
    sender.once('destroyed', () => joined.delete(sender));
  });
  listen('graceful-shutdown-complete', ({ sender }) => waiting.get(sender)?.());

  function save(page: WebContents): Promise<void> {
    const name = localPageName(page);
    logger.log('INFO', 'Cleanup', `Sending graceful-shutdown signal to ${name} window`);
    return new Promise((resolve) => {
      const finish = (): void => {
        waiting.delete(page);
        resolve();
      };
      waiting.set(page, finish);
      page.once('destroyed', finish);
      page.once('render-process-gone', finish);
      sendToPage(page, 'graceful-shutdown');
    });
  }

  return async function savePages(): Promise<void> {
    // A page that is loading anew has nothing yet, and couldn't answer; nor could the service's own,
    // to which a tab can have gone on.
    const pages = [...joined].filter((page) => isOwnPage(page) && !page.isLoadingMainFrame());
    if (pages.length === 0) return;
    const isInTime =
      (await withinTime(Promise.all(pages.map(save)), PAGES_LIMIT_MS)) === 'finished';
    const silent = pages.filter((page) => waiting.has(page)).map(localPageName);
    logger.log(isInTime ? 'INFO' : 'WARN', 'Cleanup', 'Graceful shutdown finished', {
      outcome: isInTime ? 'acknowledged' : 'timed-out',
      ...(isInTime ? {} : { silent }),
    });
  };
}
