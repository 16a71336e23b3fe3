import { durationMsToMinutes, formatMinutes } from '@common/time/minutes-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { IDLE_CHOICE, type IdleChoice, type IdleEntry, type IdlePrompt } from './idle-records';

export const IDLE_ENTRY_NAME = 'Idle time';

type AwaySpan = Pick<IdlePrompt, 'since' | 'until'>;

/** What can happen to a timer's away time. The service can't take a span out of a timer that runs on. */
export function choiceValuesFor({ isSynced }: Pick<IdleEntry, 'isSynced'>): IdleChoice[] {
  const { KEEP, DISCARD, DISCARD_CONTINUE, LOG_ENTRY, STOP_AT_IDLE } = IDLE_CHOICE;
  return isSynced ? [KEEP, STOP_AT_IDLE] : [KEEP, DISCARD, DISCARD_CONTINUE, LOG_ENTRY];
}

export function isChoiceAllowed(entry: Pick<IdleEntry, 'isSynced'>, choice: unknown): boolean {
  return choiceValuesFor(entry).some((value) => value === choice);
}

export function awayMinutes(since: number, until: number): number {
  return durationMsToMinutes(until - since);
}

export type AwaySummary = ReturnType<typeof awaySummary>;

export function awaySummary(since: number, until: number) {
  const duration = formatMinutes(awayMinutes(since, until));
  const { from, to } = clockTexts({ since, until });
  return {
    duration,
    from,
    to,
    title: `You were away for ${duration}`,
    detail: `From ${from} to ${to}.`,
  };
}

/** "5:42 PM", or "Fri 5:42 PM" when the person came back on another day. */
function clockTexts({ since, until }: AwaySpan): { from: string; to: string } {
  const isOneDay = tsToLocalDateStr(since) === tsToLocalDateStr(until);
  const text = (instant: number): string =>
    new Date(instant).toLocaleString(undefined, {
      ...(!isOneDay && { weekday: 'short' }),
      hour: 'numeric',
      minute: '2-digit',
    });
  return { from: text(since), to: text(until) };
}

export function idleEntryDescription(since: number, until: number): string {
  const { from, to } = clockTexts({ since, until });
  return `Away from ${from} to ${to}`;
}

export function choiceOptionsFor(
  entry: Pick<IdleEntry, 'isSynced'>,
  { duration, from }: Pick<AwaySummary, 'duration' | 'from'>,
): { value: IdleChoice; label: string; description: string }[] {
  const texts: Record<IdleChoice, [label: string, description: string]> = {
    keep: ['Keep', `Leave the ${duration} on the timer.`],
    discard: ['Discard', `Stop the timer at ${from}, when you went idle.`],
    'discard-continue': [
      'Discard and continue',
      `Take the ${duration} off and keep the timer running.`,
    ],
    'log-entry': [
      'Log as its own entry',
      `Move the ${duration} to a new timer called "${IDLE_ENTRY_NAME}".`,
    ],
    'stop-at-idle': [
      `Stop at ${from}`,
      'Pause it on Lumivane and take off the time since you went idle.',
    ],
  };
  return choiceValuesFor(entry).map((value) => {
    const [label, description] = texts[value];
    return { value, label, description };
  });
}

export type StaleReason = 'gone' | 'paused' | 'restarted' | 'changed' | 'elsewhere';

/** Why a timer's away time was left alone. */
export function staleMessage(name: string, reason: StaleReason): string {
  switch (reason) {
    case 'gone':
      return `"${name}" was deleted while you were away, so there was nothing to change.`;
    case 'paused':
      return `"${name}" isn't running any more (it was paused, here or on another device), so it was left as it is.`;
    case 'restarted':
      return `"${name}" was restarted while you were away, so it was left as it is.`;
    case 'elsewhere':
      return `"${name}" belongs to another account than the one shown now, so it was left running. Switch to that account to stop it.`;
    default:
      return `"${name}" was changed while you were away, so it was left as it is.`;
  }
}
