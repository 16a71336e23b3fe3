import { clockText } from '../clock-text';
import { onPage } from './navigation';

/** Keeps the clocks of running timers going from the time that the page was made. */
export function startClocks(): void {
  let shownAt = performance.now();
  onPage(() => {
    shownAt = performance.now();
  });
  setInterval(() => {
    const passed = (performance.now() - shownAt) / 1000;
    for (const clock of document.querySelectorAll<HTMLElement>('[data-seconds]')) {
      clock.textContent = clockText(Number(clock.dataset.seconds) + passed);
    }
  }, 1000);
}
