export interface Release {
  version: string;
  date: string;
  notes: string;
}

/** Newest first. */
const RELEASES: Release[] = [
  {
    version: '3.2.0',
    date: '2026-01-20T09:00:00.000Z',
    notes:
      '### New\n- Drop a task on the Timer window to start its timer\n- Search tasks by project and list\n\n' +
      '### Fixed\n- The week’s total no longer jumps when a day is reloaded',
  },
  {
    version: '3.2.0-beta.3',
    date: '2026-01-12T09:00:00.000Z',
    notes: '### Fixed\n- Timers keep their time after a restart without a network',
  },
  {
    version: '3.2.0-beta.2',
    date: '2026-01-05T09:00:00.000Z',
    notes: '### New\n- Drop a task on the Timer window to start its timer',
  },
  {
    version: '3.1.9',
    date: '2025-12-09T09:00:00.000Z',
    notes: '### Fixed\n- Files with long names can be edited again',
  },
  {
    version: '3.1.8',
    date: '2025-11-18T09:00:00.000Z',
    notes:
      '### New\n- Notes can be exported to a project\n\n### Fixed\n- Reminders respect quiet hours',
  },
];

export function isBeta({ version }: Release): boolean {
  return version.includes('-');
}

/** Beta testers get everything, the others finished releases only; up to `newest` when it is set. */
export function releasesOf(channel: string, newest?: string): Release[] {
  const first = Math.max(
    0,
    RELEASES.findIndex(({ version }) => version === newest),
  );
  return RELEASES.slice(first).filter((release) => channel === 'beta' || !isBeta(release));
}
