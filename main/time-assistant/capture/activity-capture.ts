import { normalizeAppId, resolveAppId } from '@common/time-assistant/catalogue/apps';
import { generateId } from '@common/time-assistant/recorded-time';
import type { RawEvent, RawEventType } from '@common/time-assistant/records/capture';
import { tsToLocalDateStr } from '@common/time/local-day';
import type { Logger } from '@main/shared/logger';

import type { Tuning } from '../tuning';
import { AtMidnight } from './at-midnight';
import { EventBuffer } from './event-buffer';
import type { ForegroundWindow } from './foreground/foreground-window';
import { WindowWatcher } from './foreground/window-watcher';
import { IdleWatch } from './idle-watch';
import { PowerState, type PowerChange } from './power-state';
import type { RecordingRules } from './recording-rules';
import { TimedPause } from './timed-pause';
import { WindowRecorder, type RecordedWindow } from './window-recorder';

const WRITE_MS = 5000;
const IDLE_CHECK_MS = 5000;
const IDLE_CHECK_AWAY_MS = 30_000;

/** They end a stretch of activity, and the process may end with it. */
const WRITTEN_AT_ONCE: ReadonlySet<RawEventType> = new Set([
  'tracking_start',
  'tracking_stop',
  'sleep',
  'lock',
]);

interface ActivityCaptureOptions {
  rules: RecordingRules;
  /** Followed as it changes. */
  tuning: Readonly<Tuning>;
  write: (events: RawEvent[]) => Promise<unknown>;
  accountUuid: () => string | null;
  isOnBattery: () => boolean;
  /** The window is in the record. */
  onRecorded: (window: ForegroundWindow) => void;
  /** Whether the windows come with their titles. */
  onPermission: (granted: boolean) => void;
  /** A pause came to its end by itself. */
  onPauseOver: () => void;
  log: Logger['log'];
  /** The program that watches the windows; the app's own unless given. */
  watchProgram?: string | undefined;
}

/** Turns windows, idle time, pauses and the machine's sleep into recorded events. */
export class ActivityCapture {
  isRunning = false;
  readonly events: EventBuffer;
  readonly recorder: WindowRecorder;
  readonly pausing = new TimedPause(() => this.endPauseInTime());
  private readonly watcher: WindowWatcher;
  private readonly power: PowerState;
  private readonly idle: IdleWatch;
  private readonly midnight = new AtMidnight(() => this.beginDay());
  private heartbeat: NodeJS.Timeout | null = null;
  private lastEventAt = 0;

  constructor(private readonly options: ActivityCaptureOptions) {
    const { rules, tuning, write, onPermission, log, watchProgram } = options;
    this.events = new EventBuffer({ write, periodMs: () => WRITE_MS * this.sparing, log });
    this.watcher = new WindowWatcher({
      onWindow: (window) => this.noteWindow(window),
      onLost: () => this.recorder.forget(),
      onPermission,
      log,
      program: watchProgram,
    });
    this.recorder = new WindowRecorder({
      rules,
      emit: (type, window) => this.emit(type, window),
      onOpened: () => {
        log('INFO', 'TimeAssistant', 'Tracking schedule started; resuming capture');
        this.watcher.tellCurrent();
      },
      onClosed: () =>
        log('INFO', 'TimeAssistant', 'Tracking schedule ended; closed the current session'),
    });
    this.idle = new IdleWatch({
      awayAfterMs: () =>
        this.recorder.isInMeeting ? tuning.meetingIdleThresholdMs : tuning.softIdleThresholdMs,
      backBelowMs: () => tuning.softIdleThresholdMs,
      periodMs: () => (this.idle.isIdle ? IDLE_CHECK_AWAY_MS : IDLE_CHECK_MS) * this.sparing,
      onChange: (isIdle) => {
        this.recorder.noteIdle(isIdle ? 'idle_start' : 'idle_end');
        this.startTimers(isIdle ? 'idle-start' : 'idle-end');
      },
    });
    this.power = new PowerState({
      onChange: (change, reason) => this.followPower(change, reason),
      log,
    });
  }

  /** Fails when nothing can tell of the windows. */
  async start(): Promise<void> {
    try {
      await this.watcher.watch();
    } catch (error) {
      this.watcher.rest();
      throw error;
    }
    this.isRunning = true;
    this.power.follow();
    this.midnight.schedule();
    this.startTimers('start');
    this.emit('tracking_start');
    this.watcher.tellCurrent();
  }

  async stop(): Promise<void> {
    this.emitEnd('tracking_stop');
    this.watcher.rest();
    this.stopTimers();
    this.midnight.stop();
    this.power.stop();
    await this.events.flush();
    this.events.rest();
    this.isRunning = false;
    this.pausing.end();
    this.recorder.forget();
    this.idle.isIdle = false;
    this.lastEventAt = 0;
  }

  pause(minutes: number | undefined): void {
    const wasPaused = this.pausing.isOn;
    this.pausing.begin(minutes);
    if (wasPaused) return;
    this.stopTimers();
    void this.events.flush();
  }

  /** Recording goes on with the next window. */
  resume(): void {
    this.pausing.end();
    this.recorder.forget();
    this.syncCapture('resume-tracking');
  }

  /** Forgets what it knows of now and looks anew. */
  restart(): void {
    this.events.discard();
    this.recorder.forget();
    if (this.isLive) this.watcher.tellCurrent();
  }

  followPowerProfile(): void {
    if (this.isLive) this.startTimers('profile-changed');
  }

  private get isLive(): boolean {
    return this.isRunning && !this.pausing.isOn && !this.power.isQuiet;
  }

  /** Everything comes half as often on battery. */
  private get sparing(): number {
    return this.options.isOnBattery() ? 2 : 1;
  }

  private noteWindow(window: ForegroundWindow): void {
    if (!this.isLive) return;
    const isSomebodyThere = this.idle.noteActivity();
    if (this.recorder.show(window, { isSomebodyThere })) this.options.onRecorded(window);
  }

  private emit(eventType: RawEventType, window: Partial<RecordedWindow> = {}): void {
    const { appName = '', windowTitle = '', processPath = null, pid = null } = window;
    const ts = Date.now();
    this.lastEventAt = ts;
    this.events.add({
      id: generateId(ts),
      ts,
      eventType,
      appName,
      appId: resolveAppId(normalizeAppId(appName)),
      windowTitle,
      url: null,
      pid,
      processPath,
      accountUuid: this.options.accountUuid(),
      date: tsToLocalDateStr(ts),
    });
    if (WRITTEN_AT_ONCE.has(eventType)) void this.events.flush();
  }

  /** In a pause the window's time has ended before. */
  private emitEnd(type: 'tracking_stop' | 'lock' | 'sleep'): void {
    if (this.pausing.isOn) this.emit(type);
    else this.recorder.noteEnd(type);
  }

  private beat(): void {
    if (this.idle.isIdle || !this.recorder.hasWindow()) return;
    const isLongSilent =
      Date.now() - this.lastEventAt > 3 * this.options.tuning.heartbeatIntervalMs;
    if (!this.idle.hasLeft({ isLongSilent })) this.recorder.beat();
  }

  private beginDay(): void {
    if (this.isLive && !this.idle.isIdle) this.recorder.beginDay();
  }

  private startTimers(reason: string): void {
    this.stopTimers();
    const { heartbeatIntervalMs } = this.options.tuning;
    const heartbeatMs = heartbeatIntervalMs * this.sparing * (this.idle.isIdle ? 2 : 1);
    this.heartbeat = setInterval(() => this.beat(), heartbeatMs);
    this.idle.start();
    this.options.log('DEBUG', 'TimeAssistant', 'Intervals started', { heartbeatMs, reason });
  }

  private stopTimers(): void {
    if (this.heartbeat) clearInterval(this.heartbeat);
    this.heartbeat = null;
    this.idle.rest();
  }

  private followPower(change: PowerChange, reason: string): void {
    if (!this.power.isQuiet) {
      this.idle.isIdle = false;
      if (this.pausing.isOver) {
        this.pausing.end();
        this.options.onPauseOver();
      } else {
        this.pausing.followClock();
      }
    }
    if (change === 'lock' || change === 'sleep') this.emitEnd(change);
    else this.emit(change);
    if (change !== 'lock') this.recorder.forget();
    if (change === 'wake') this.midnight.schedule();
    this.syncCapture(reason);
    if (this.isLive) this.watcher.tellCurrent();
  }

  /** Nobody watches the windows while the machine is locked or asleep. */
  private syncCapture(reason: string): void {
    const { log } = this.options;
    if (this.power.isQuiet) {
      this.stopTimers();
      void this.events.flush();
      this.watcher.rest();
      log('DEBUG', 'TimeAssistant', 'Capture stopped', { reason });
      return;
    }
    this.watcher.watch().catch((error: unknown) => {
      const data = { error: String(error) };
      log('ERROR', 'TimeAssistant', 'Failed to resubscribe to window changes', data);
    });
    if (!this.pausing.isOn) this.startTimers(reason);
    log('DEBUG', 'TimeAssistant', 'Capture started', { reason });
  }

  private endPauseInTime(): void {
    this.resume();
    this.options.onPauseOver();
    if (this.isLive) this.watcher.tellCurrent();
  }
}
