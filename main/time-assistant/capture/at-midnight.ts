import { getLocalDayBounds, getTodayStr } from '@common/time/local-day';

const MARGIN_MS = 100;

/** Calls at the start of each local day, until it is stopped. */
export class AtMidnight {
  private timer: NodeJS.Timeout | null = null;

  constructor(private readonly onDay: () => void) {}

  /** Also after a sleep, through which timers don't count. */
  schedule(): void {
    this.stop();
    const { dayEndTs } = getLocalDayBounds(getTodayStr());
    this.timer = setTimeout(
      () => {
        this.onDay();
        this.schedule();
      },
      dayEndTs + MARGIN_MS - Date.now(),
    );
  }

  stop(): void {
    if (this.timer) clearTimeout(this.timer);
    this.timer = null;
  }
}
