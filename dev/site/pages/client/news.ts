import { showNews } from './navigation';

const RETURN_MS = 10_000;
/** Starting one timer pauses another. */
const GATHER_MS = 300;

/** A page that stays in sight follows the timers that the app or a phone starts and pauses. */
export function followNews(since = performance.timeOrigin): void {
  // Pages of people who are signed out have none.
  if (!document.getElementById('frame')) return;
  const socket = new WebSocket(`wss://${location.host}/app/news?since=${since}`);
  let waiting: number | undefined;
  socket.addEventListener('message', () => {
    clearTimeout(waiting);
    waiting = window.setTimeout(showNews, GATHER_MS);
  });
  socket.addEventListener('close', () => setTimeout(followNews, RETURN_MS, Date.now()));
}
