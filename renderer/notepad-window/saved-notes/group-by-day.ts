import type { NotepadArchiveEntry } from '@common/notepad/records';

interface SavedNoteRow {
  note: NotepadArchiveEntry;
  /** Local time; empty for a note without one. */
  time: string;
  /** Counted over all days. */
  place: number;
}

interface DayOfNotes {
  day: string;
  heading: string;
  rows: SavedNoteRow[];
}

/** The list's order decides that of the days and of each day's notes. */
export function groupByDay(notes: readonly NotepadArchiveEntry[]): DayOfNotes[] {
  const days = new Map<string, DayOfNotes>();
  for (const note of notes) {
    const day = days.get(note.date) ?? { day: note.date, heading: headingOf(note.date), rows: [] };
    day.rows.push({ note, time: timeOf(note.timestamp), place: 0 });
    days.set(note.date, day);
  }
  const grouped = [...days.values()];
  grouped.flatMap(({ rows }) => rows).forEach((row, place) => (row.place = place));
  return grouped;
}

function headingOf(date: string): string {
  // Midnight here: the plain date would mean midnight in UTC.
  const day = new Date(`${date}T00:00`);
  if (Number.isNaN(day.getTime())) return 'Unknown date';
  return day.toLocaleDateString(undefined, {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  });
}

function timeOf(timestamp: string): string {
  const time = new Date(`${timestamp}Z`);
  if (Number.isNaN(time.getTime())) return '';
  return time.toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });
}
