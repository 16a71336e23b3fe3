import { isOwnPage, listen, sendToPage } from '@main/shared/registration';
import { withinTime } from '@main/shared/time-limit';
import { localPageName } from '@main/shared/windows/local-page';
import type { WebContents } from 'electron';
import type { RunningApp } from '../running-app';

/** For all pages together. */
const PAGES_LIMIT_MS = 2000;

export interface PageSaving {
  /** Before they are closed. */
  savePages(): Promise<void>;
  /** Only what the disk may refuse, and whose loss the person has to agree to. */
  saveTexts(): Promise<void>;
}

const REQUESTS = ['graceful-shutdown', 'save-texts'] as const;
type Request = (typeof REQUESTS)[number];
type Pages<Kept> = Record<Request, Kept>;

/**
 * Has the pages save that joined for it. Each answers once it has; a page that has ended needs no waiting
 * for.
 */
export function createPageSaving({ logger }: Pick<RunningApp, 'logger'>): PageSaving {
  const joined: Pages<Set<WebContents>> = {
    'graceful-shutdown': new Set(),
    'save-texts': new Set(),
  };
  /** Apart, since the answer to one may come when the other is under way. */
  const waiting: Pages<Map<WebContents, () => void>> = {
    'graceful-shutdown': new Map(),
    'save-texts': new Map(),
  };
  for (const request of REQUESTS) {
    const pages = joined[request];
    listen(`${request}-join`, ({ sender }) => {
      if (pages.has(sender)) return;
      pages.add(sender);
      const leave = (): void => {
        pages.delete(sender);
        sender.off('destroyed', leave);
        sender.off('did-navigate', leave);
      };
      sender.once('destroyed', leave);
      // The next page there joins by itself, if it has anything.
      sender.once('did-navigate', leave);
    });
    listen(`${request}-complete`, ({ sender }) => waiting[request].get(sender)?.());
  }

  function save(page: WebContents, request: Request): Promise<void> {
    const name = localPageName(page);
    logger.log('INFO', 'Cleanup', `Sending ${request} signal to ${name} window`);
    return new Promise((resolve) => {
      const finish = (): void => {
        waiting[request].delete(page);
        resolve();
      };
      waiting[request].set(page, finish);
      page.once('destroyed', finish);
      page.once('render-process-gone', finish);
      sendToPage(page, request);
    });
  }

  async function saveAll(request: Request): Promise<WebContents[]> {
    // A page that is loading anew has nothing yet, and couldn't answer; nor could one whose process has
    // ended, or the service's own, to which a tab can have gone on.
    const pages = [...joined[request]].filter(
      (page) => isOwnPage(page) && !page.isLoadingMainFrame() && !page.isCrashed(),
    );
    const saved = pages.map((page) => save(page, request));
    await withinTime(Promise.all(saved), PAGES_LIMIT_MS);
    return pages;
  }

  return {
    async savePages() {
      const pages = await saveAll('graceful-shutdown');
      if (pages.length === 0) return;
      const silent = pages
        .filter((page) => waiting['graceful-shutdown'].has(page))
        .map(localPageName);
      const isInTime = silent.length === 0;
      logger.log(isInTime ? 'INFO' : 'WARN', 'Cleanup', 'Graceful shutdown finished', {
        outcome: isInTime ? 'acknowledged' : 'timed-out',
        ...(isInTime ? {} : { silent }),
      });
    },
    async saveTexts() {
      await saveAll('save-texts');
    },
  };
}
