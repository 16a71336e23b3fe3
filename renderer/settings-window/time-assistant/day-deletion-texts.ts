import type { DayDeletionPreview } from '@common/time-assistant/records/day';
import { counted } from '@common/values/counted';

/** "today", or the date in full. */
export function dayName(day: string, today: string): string {
  if (day === today) return 'today';
  return new Date(`${day}T12:00`).toLocaleDateString(undefined, {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  });
}

interface Scope {
  day: string;
  today: string;
  /** Empty when the account has none. */
  siteName: string;
}

/** " for Acme on Friday, January 1, 2027" */
function scopeText({ day, today, siteName }: Scope): string {
  const account = siteName || "the account you're signed in to";
  return ` for ${account} ${day === today ? 'today' : `on ${dayName(day, today)}`}`;
}

export function nothingRecordedText(preview: DayDeletionPreview, scope: Scope): string {
  const text = `There's no activity recorded${scopeText(scope)}.`;
  if (!preview.otherAccountEvents) return text;
  return `${text} The activity there was recorded while another account was selected; switch to it to delete that.`;
}

export function deletionQuestion(preview: DayDeletionPreview, scope: Scope): string {
  const { suggestions, loggedKept, otherAccountEvents } = preview;
  const unlogged = suggestions
    ? `, and ${counted(suggestions, 'suggestion')} from it you haven't logged`
    : '';
  return [
    `This deletes the activity recorded${scopeText(scope)}${unlogged}.`,
    keptText(loggedKept),
    otherAccountEvents > 0 &&
      'Activity recorded while another account was selected is kept; switch to that account to delete it.',
    "This can't be undone.",
  ]
    .filter((sentence) => sentence !== false)
    .join(' ');
}

function keptText(logged: number): string {
  if (!logged) return 'Time already logged to Lumivane is not affected.';
  const kept =
    logged === 1 ? 'the suggestion you logged' : `do the ${logged} suggestions you logged`;
  return logged === 1
    ? `Time already logged to Lumivane stays, and so does ${kept}.`
    : `Time already logged to Lumivane stays, and so ${kept}.`;
}
