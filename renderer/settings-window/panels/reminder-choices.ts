import { INTERVAL_CHOICES, NOTHING_TRACKED_CHOICES } from '@common/timers/reminder-times';

interface Choice {
  value: number;
  label: string;
}

/** The offered minutes, and the stored ones where they are others. */
function choicesWith(
  offered: readonly number[],
  stored: number,
  name: (minutes: number) => string,
): Choice[] {
  return [...new Set([...offered, stored])]
    .sort((a, b) => a - b)
    .map((value) => ({ value, label: name(value) }));
}

export const intervalChoices = (stored: number): Choice[] =>
  choicesWith(INTERVAL_CHOICES, stored, (minutes) => `${minutes} minutes`);

export const nothingTrackedChoices = (stored: number): Choice[] =>
  choicesWith(NOTHING_TRACKED_CHOICES, stored, (minutes) => {
    if (minutes % 60) return `${minutes} minutes`;
    return minutes === 60 ? '1 hour' : `${minutes / 60} hours`;
  });
