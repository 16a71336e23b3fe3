import { normalizeAppId, resolveAppId } from '@common/time-assistant/catalogue/apps';
import type { RawEvent, RawEventType } from '@common/time-assistant/records/capture';
import { tsToLocalDateStr } from '@common/time/local-day';

const MINUTE_MS = 60_000;
const IDLE_AFTER_MS = 90_000;

export interface ShownWindow {
  app: string;
  title: string;
}

export const shown = (app: string, title: string): ShownWindow => ({ app, title });

/**
 * What the app records while somebody works: a day is told as the person would tell it, and becomes
 * the events of their windows, pauses and heartbeats. The same story always gives the same events.
 */
export class RecordedDay {
  readonly events: RawEvent[] = [];
  private now: number;
  private current: ShownWindow | null = null;
  private lastHeartbeat = 0;
  private readonly random = randomNumbers();

  constructor(
    private readonly date: string,
    private readonly accountUuid = 'account-1',
    private readonly heartbeatMs = 30_000,
  ) {
    this.now = new Date(`${date}T00:00`).getTime();
  }

  /** Goes on at a time of the day, or of the next one after midnight ("25:30"). */
  at(time: string): this {
    const [hours = 0, minutes = 0] = time.split(':').map(Number);
    const [year = 0, month = 1, day = 1] = this.date.split('-').map(Number);
    this.now = new Date(year, month - 1, day, hours, minutes).getTime();
    return this;
  }

  /** One window stays in front. */
  use(window: ShownWindow, minutes: number): this {
    this.show(window);
    this.pass(minutes * MINUTE_MS);
    return this;
  }

  /** Several windows by turns, each for its share of the time. */
  among(
    minutes: number,
    windows: readonly (readonly [ShownWindow, share: number])[],
    usualStayMs = MINUTE_MS,
  ): this {
    const end = this.now + minutes * MINUTE_MS;
    const shares = windows.reduce((sum, [, share]) => sum + share, 0);
    while (this.now < end) {
      let pick = this.random() * shares;
      const chosen = windows.find(([, share]) => (pick -= share) <= 0) ?? windows[0];
      if (!chosen) break;
      const stay = Math.round((0.2 + 1.6 * this.random()) * usualStayMs);
      this.show(chosen[0]);
      this.pass(Math.min(stay, end - this.now));
    }
    return this;
  }

  /** Nobody touches the computer. */
  away(minutes: number): this {
    const back = this.now + minutes * MINUTE_MS;
    this.pass(IDLE_AFTER_MS);
    this.emit('idle_start', this.current);
    this.now = this.lastHeartbeat = back;
    this.emit('idle_end', this.current);
    return this;
  }

  /** The lid is closed; another window may be in front when it opens. */
  asleep(minutes: number): this {
    this.emit('sleep');
    this.now += minutes * MINUTE_MS;
    this.emit('wake');
    const before = this.current;
    this.current = null;
    if (before) this.show(before);
    return this;
  }

  /** Recording ends. */
  stop(): this {
    this.emit('tracking_stop');
    this.current = null;
    return this;
  }

  private show(window: ShownWindow): void {
    const before = this.current;
    if (before?.app === window.app && before.title === window.title) return;
    this.current = window;
    this.emit(before?.app === window.app ? 'title_change' : 'app_change', window);
    this.lastHeartbeat = this.now;
  }

  private pass(duration: number): void {
    const end = this.now + duration;
    while (this.lastHeartbeat + this.heartbeatMs <= end) {
      const midnight = new Date(this.lastHeartbeat - 100).setHours(24, 0, 0, 100);
      this.now = this.lastHeartbeat += this.heartbeatMs;
      // A window that stays in front over midnight is noted anew for the new day.
      if (midnight <= this.now) this.emit('app_change', this.current, midnight);
      this.emit('heartbeat', this.current);
    }
    this.now = end;
  }

  private emit(eventType: RawEventType, window: ShownWindow | null = null, ts = this.now): void {
    const appName = window?.app ?? '';
    this.events.push({
      id: `${ts}-${this.events.length.toString(36)}`,
      ts,
      eventType,
      appName,
      appId: resolveAppId(normalizeAppId(appName)),
      windowTitle: window?.title ?? '',
      url: null,
      pid: null,
      processPath: null,
      accountUuid: this.accountUuid,
      date: tsToLocalDateStr(ts),
    });
  }
}

/** The same numbers between 0 and 1 each time. */
function randomNumbers(): () => number {
  let state = 1;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
