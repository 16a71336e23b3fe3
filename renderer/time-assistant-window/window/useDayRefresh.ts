import { pageBridge } from '@shared/page/page-bridge';
import { useLogger } from '@shared/page/useLogger';
import { onBeforeUnmount } from 'vue';
import { createRefreshController } from './refresh-controller';

const POLL_MS = 120_000;
/** Live events come in showers. */
const SETTLE_MS = 2000;

interface DayRefreshOptions {
  /** Whether the selected day is today, at this moment. */
  isToday: () => boolean;
  /** The window went along with the date, and the date has changed. */
  isStale: () => boolean;
  /** Everything that the window shows. */
  refresh: () => void;
  /** The same without the recording's own state. */
  refreshDay: () => void;
  /** What the service has of the day: nothing more is recorded of one that has passed. */
  refreshService: () => void;
  onVisible: () => void;
  /** The tab was opened again, or a day's activity was deleted. */
  onAsked: () => void;
}

/** Loads today again as it goes on: by the clock, on live events, and when the page is looked at. */
export function useDayRefresh(options: DayRefreshOptions) {
  const { isToday, isStale, refresh, refreshDay, refreshService, onVisible, onAsked } = options;
  const logger = useLogger();
  const controller = createRefreshController({
    refresh,
    isStale,
    isHidden: () => document.hidden,
  });
  let settling: ReturnType<typeof setTimeout> | undefined;
  let missesNews = false;

  function onSettled(): void {
    settling = undefined;
    if (!isToday()) return refreshService();
    const message = 'WS debounce fired, refreshing timeline + timelogs + calendar';
    void logger.debug('TimeAssistant', message);
    controller.noteRefreshed();
    refreshDay();
  }

  function reloadSoon(eventType: string): void {
    if (document.hidden) {
      controller.markDirty();
      const message = 'WS event received while hidden, marking dirty';
      void logger.debug('TimeAssistant', message, { eventType });
      return;
    }
    clearTimeout(settling);
    settling = setTimeout(onSettled, SETTLE_MS);
    const data = { eventType, debounceMs: SETTLE_MS };
    void logger.debug('TimeAssistant', 'WS event received, scheduling refresh', data);
  }

  /** Nobody tells later of what changed while live updates were away, as during the computer's sleep. */
  function followConnection(isConnected: boolean): void {
    if (isConnected && missesNews) reloadSoon('reconnected');
    missesNews = !isConnected;
  }

  function onShown(): void {
    if (document.hidden) return;
    // The refresh that comes now leaves nothing for the waiting one.
    if (controller.onShown()) clearTimeout(settling);
  }

  const poll = setInterval(() => {
    if (isToday()) controller.onPollTick();
  }, POLL_MS);
  const listeners = new AbortController();
  const { signal } = listeners;
  window.addEventListener('focus', onShown, { signal });
  document.addEventListener(
    'visibilitychange',
    () => {
      if (document.hidden) return;
      onVisible();
      onShown();
    },
    { signal },
  );
  pageBridge().onWebSocketTimeAssistantEvent?.(({ eventType }) => reloadSoon(eventType));
  pageBridge().onWebSocketAuthStateChanged?.(followConnection);
  pageBridge().onTimeAssistantRefresh?.(onAsked);

  onBeforeUnmount(() => {
    clearInterval(poll);
    clearTimeout(settling);
    listeners.abort();
  });

  return controller;
}
