import type { ReleaseEntry, ReleaseNotes } from '@common/updates/records';

/** The feed's notes: a text, or a list of which the first counts. */
export function notesText(notes: ReleaseNotes | undefined): string {
  if (!Array.isArray(notes)) return notes ?? '';
  return notes[0]?.note || notes[0]?.body || '';
}

/** What is shown of an offer: each release with notes, else the offer's own. */
export function shownNotes(
  history: readonly ReleaseEntry[],
  notes: string,
): { version: string | null; body: string }[] {
  const entries = history.filter(({ body }) => body);
  if (!entries.length) return notes ? [{ version: null, body: notes }] : [];
  // One release needs no heading.
  return entries.map(({ version, body }) => ({
    version: entries.length > 1 ? version : null,
    body,
  }));
}
