import type { ServiceTask } from './records';
import { addDays } from '../time/days';
import { tsToLocalDateStr } from '../time/local-day';

export type PresetKey = 'overdue' | 'due-week';

export interface Preset {
  key: PresetKey;
  label: string;
  /** What the service is asked for; it counts days its own way, so the dialog looks again. */
  filter: string;
}

export const PRESETS: readonly Preset[] = [
  { key: 'overdue', label: 'Overdue', filter: 'overdue' },
  { key: 'due-week', label: 'Due this week', filter: 'within7' },
];

const digitsOf = (text: string | undefined): string => (text ?? '').replace(/\D/g, '');
const dayDigits = (day: Date): string => digitsOf(tsToLocalDateStr(day.getTime()));

/** By local days. A task without a due date is in no preset. */
export function isInPreset(
  { 'due-date': dueDate }: Pick<ServiceTask, 'due-date'>,
  preset: PresetKey | null,
  today: Date,
): boolean {
  if (!preset) return true;
  const due = digitsOf(dueDate);
  if (due.length !== 8) return false;
  if (preset === 'overdue') return due < dayDigits(today);
  const sunday = addDays(today, (7 - today.getDay()) % 7);
  return due >= dayDigits(today) && due <= dayDigits(sunday);
}
