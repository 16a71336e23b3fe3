import { BADGE_COUNT_PREFIX, type BadgeCountKind } from '@common/tabs/badge-counts';
import { pageScript } from './page-script';

interface CountingPage {
  __LV_BADGE_LISTENERS_INJECTED__?: true;
  /** Set by the site's pages. */
  __LV_INBOX_COUNT__?: unknown;
}

/** Runs in the site's pages and reports the unread counts that they tell. */
function reportCounts(prefix: string): void {
  // The page's own globals.
  const page = window as unknown as CountingPage;
  if (page.__LV_BADGE_LISTENERS_INJECTED__) return;
  page.__LV_BADGE_LISTENERS_INJECTED__ = true;

  function report(kind: BadgeCountKind, value: unknown): void {
    const count = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value;
    if (Number.isInteger(count) && Number(count) >= 0) console.log(`${prefix}${kind}:${count}`);
  }

  window.addEventListener('message', ({ source, data }) => {
    const isOwn = source === window && data?.name === 'lva:inbox-count-update';
    if (isOwn) report('notifications', data.count);
  });

  let inbox = page.__LV_INBOX_COUNT__;
  try {
    Object.defineProperty(page, '__LV_INBOX_COUNT__', {
      configurable: true,
      enumerable: true,
      get: () => inbox,
      set(value: unknown) {
        inbox = value;
        report('inbox', value);
      },
    });
  } catch {
    // The page keeps the property to itself: what it held is all that can be told.
  }
  report('inbox', inbox);
}

export const BADGE_COUNT_LISTENER_SCRIPT = pageScript(reportCounts, BADGE_COUNT_PREFIX);
