import type { TimerRecord } from '@common/timers/records';

export const IDLE_CHOICE = {
  KEEP: 'keep',
  DISCARD: 'discard',
  DISCARD_CONTINUE: 'discard-continue',
  LOG_ENTRY: 'log-entry',
  STOP_AT_IDLE: 'stop-at-idle',
} as const;

export type IdleChoice = (typeof IDLE_CHOICE)[keyof typeof IDLE_CHOICE];

/** By the timer's id. */
export type IdleChoices = Record<string, IdleChoice>;

/** A running timer as it was when the away time began. */
export interface IdleEntry extends Pick<
  TimerRecord,
  '_id' | 'name' | 'uuid' | 'isSynced' | 'lumivaneTimerId'
> {
  /** Whole seconds; null when that can't be said. */
  timeAtIdle: number | null;
}

/** Away time that waits for the person's word. Both ends in milliseconds since the epoch. */
export interface IdlePrompt {
  since: number;
  until: number;
  entries: IdleEntry[];
}

export type IdleChoiceResult =
  | { status: 'kept' | 'applied' }
  /** Stale: the timer changed meanwhile, so nothing was done. */
  | { status: 'stale' | 'failed'; message: string };
