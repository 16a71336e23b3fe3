import { onPage } from './navigation';

declare global {
  interface Window {
    /** The desktop app reads the number of unread messages here. */
    __LV_INBOX_COUNT__?: number;
  }
}

export function publishInbox(count: number): void {
  window.__LV_INBOX_COUNT__ = count;
}

export function publishNotifications(count: number): void {
  window.postMessage({ name: 'lva:inbox-count-update', count }, location.origin);
}

export function startCounts(): void {
  onPage((frame) => {
    publishInbox(Number(frame.dataset.inbox ?? 0));
    publishNotifications(Number(frame.dataset.notifications ?? 0));
  });
}
