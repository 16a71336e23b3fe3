import { powerMonitor } from 'electron';

const INITIAL_DELAY_MS = 10_000;
const PERIOD_MS = 60 * 60_000;
const WAKE_DELAY_MS = 30_000;
/** A successful check holds for this long. */
const FRESH_MS = 4 * 60 * 60_000;

type CheckLabel = 'Initial' | 'Periodic' | 'Wake';

/** Looks for updates after the start, every few hours, and when the computer wakes up. */
export function scheduleChecks(check: (label: CheckLabel) => Promise<boolean>) {
  let lastSuccess = 0;
  let isChecking = false;
  let wakeTimer: NodeJS.Timeout | undefined;

  async function run(label: CheckLabel): Promise<void> {
    if (isChecking) return;
    if (label !== 'Initial' && Date.now() - lastSuccess < FRESH_MS) return;
    isChecking = true;
    if (await check(label)) noteSuccess();
    isChecking = false;
  }

  function noteSuccess(): void {
    lastSuccess = Date.now();
  }

  function onWake(): void {
    wakeTimer ??= setTimeout(() => {
      wakeTimer = undefined;
      void run('Wake');
    }, WAKE_DELAY_MS);
  }

  const initialTimer = setTimeout(() => void run('Initial'), INITIAL_DELAY_MS);
  const periodTimer = setInterval(() => void run('Periodic'), PERIOD_MS);
  powerMonitor.on('resume', onWake);
  powerMonitor.on('unlock-screen', onWake);

  function stop(): void {
    clearTimeout(initialTimer);
    clearInterval(periodTimer);
    clearTimeout(wakeTimer);
    powerMonitor.off('resume', onWake);
    powerMonitor.off('unlock-screen', onWake);
  }

  return { noteSuccess, stop };
}
