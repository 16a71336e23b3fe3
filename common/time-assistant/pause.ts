import type { TimeAssistantStatus } from './records/capture';

export interface PauseState {
  running: boolean;
  paused: boolean;
  /** Milliseconds since the epoch; null while paused without an end. */
  pausedUntil: number | null;
  /** "until 14:30", "until tomorrow 08:00"; empty without an end. */
  untilText: string;
}

/** No minutes: until the user resumes. */
export const PAUSE_CHOICES: readonly { label: string; minutes?: number }[] = [
  { label: 'For 15 minutes', minutes: 15 },
  { label: 'For 30 minutes', minutes: 30 },
  { label: 'For 1 hour', minutes: 60 },
  { label: 'For 4 hours', minutes: 240 },
  { label: 'Until I resume' },
];

export function pausedUntilText(pausedUntil: number | null, now = Date.now()): string {
  if (pausedUntil === null) return '';
  const end = new Date(pausedUntil);
  const clock = end.toLocaleTimeString([], { hour: '2-digit', minute: '2-digit' });
  const isToday = end.toDateString() === new Date(now).toDateString();
  return isToday ? `until ${clock}` : `until tomorrow ${clock}`;
}

export type PausableStatus = Pick<TimeAssistantStatus, 'isRunning' | 'isPaused' | 'pausedUntil'>;

export function pauseState(status?: PausableStatus | null, now = Date.now()): PauseState {
  const running = status?.isRunning === true;
  const paused = running && status.isPaused === true;
  const end = paused ? status.pausedUntil : null;
  const pausedUntil = typeof end === 'number' && Number.isFinite(end) ? end : null;
  return { running, paused, pausedUntil, untilText: pausedUntilText(pausedUntil, now) };
}
