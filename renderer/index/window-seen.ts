/**
 * While a timer runs, the app doesn't let the engine slow this page down, and the engine then calls
 * it visible at all times. So the page goes by its window, and rests while nobody sees it.
 */
export function goByWindow(): void {
  let isHidden = document.hidden;
  Object.defineProperty(document, 'hidden', { get: () => isHidden });
  window.desktop.onTimerWindowSeen((isSeen) => {
    if (isHidden === !isSeen) return;
    isHidden = !isSeen;
    document.dispatchEvent(new Event('visibilitychange'));
  });
}
