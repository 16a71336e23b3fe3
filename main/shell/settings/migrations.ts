import type {
  SettingsPatch,
  SettingsRecord,
  WorkingHours,
  WorkingHoursNotice,
} from '@common/settings/records';
import {
  isValidWorkingHours,
  resolveWorkingHours,
  sameHours,
  workingHoursOf,
  type WorkingHoursSource,
} from '@common/timers/working-hours';
import { LEGACY_DEFAULT_SHORTCUTS } from './former-shortcuts';

type StoredSettings = Partial<SettingsRecord>;

/** The shortcuts that still have a former default, with the one that took its place. */
export function movedShortcutDefaults(settings: StoredSettings): SettingsPatch {
  const moved = Object.entries(LEGACY_DEFAULT_SHORTCUTS)
    // The table's keys are settings.
    .filter(([key, { from }]) => settings[key as keyof typeof LEGACY_DEFAULT_SHORTCUTS] === from)
    .map(([key, { to }]) => [key, to]);
  return Object.fromEntries(moved);
}

/** What settings of older versions lack, and in words what was done about it. */
export function settingsMigrationPatch(settings: StoredSettings | null | undefined): {
  patch: SettingsPatch;
  applied: string[];
} {
  if (!settings) return { patch: {}, applied: [] };
  const steps = [
    shortcutMigration(settings),
    hoursMigration(settings),
    scrollMigration(settings),
    themeMigration(settings),
  ];
  return {
    patch: Object.assign({}, ...steps.map(({ patch }) => patch)),
    applied: steps.flatMap(({ applied }) => applied),
  };
}

type Migration = ReturnType<typeof settingsMigrationPatch>;

const nothingToDo: Migration = { patch: {}, applied: [] };

/** A cleared shortcut works again from the next start on, and Settings must show with which keys. */
function shortcutMigration(settings: StoredSettings): Migration {
  const defaults = Object.entries(LEGACY_DEFAULT_SHORTCUTS).map(([key, { to }]) => [key, to]);
  // The table's keys are settings.
  const cleared = defaults.filter(([key]) => settings[key as keyof StoredSettings] === '');
  if (cleared.length === 0) return nothingToDo;
  return { patch: Object.fromEntries(cleared), applied: ['cleared shortcuts have their defaults'] };
}

/** Reminders and recording had hours of their own before they shared the working hours. */
function hoursMigration(settings: StoredSettings): Migration {
  if (isValidWorkingHours(settings.workingHours)) return nothingToDo;
  const { workingHours, source } = resolveWorkingHours(settings);
  const patch: SettingsPatch = { workingHours };
  const applied = [`workingHours from ${source}`];

  const notice = workingHoursNoticeFor(settings, { workingHours, source });
  if (notice) {
    patch.workingHoursNotice = notice;
    applied.push('working hours notice');
  }

  // No day meant no reminder, which the shared hours can't say.
  const { reminders, notify } = settings;
  if (Array.isArray(reminders?.daysOfWeek) && reminders.daysOfWeek.length === 0) {
    if (notify?.start !== false) patch['notify.start'] = false;
    if (reminders.nothingTrackedEnabled) patch['reminders.nothingTrackedEnabled'] = false;
    applied.push('reminders with no days switched off');
  }
  return { patch, applied };
}

/** Tells of recording hours that the user had set, when those of the reminders took their place. */
function workingHoursNoticeFor(
  { timeAssistantTrackingSchedule: schedule }: StoredSettings,
  { workingHours, source }: { workingHours: WorkingHours; source: WorkingHoursSource },
): WorkingHoursNotice | null {
  if (source !== 'reminders' || !schedule?.enabled || !isValidWorkingHours(schedule)) return null;
  if (sameHours(schedule, workingHours)) return null;
  return { used: workingHours, replaced: workingHoursOf({ workingHours: schedule }) };
}

/** One switch became two, and both are now set together: on when either was. */
function scrollMigration(settings: StoredSettings): Migration {
  const { scrollLongTimerNamesCompact: compact, scrollLongTimerNamesFull: full } = settings;
  const formerSwitch = settings.scrollLongTimerNames !== false;
  const merged = [compact, full].some((stored) =>
    typeof stored === 'boolean' ? stored : formerSwitch,
  );
  if (compact === merged && full === merged) return nothingToDo;
  return {
    patch: { scrollLongTimerNamesCompact: merged, scrollLongTimerNamesFull: merged },
    applied: ['scroll timer names merged'],
  };
}

/** The default became the system's theme; who never chose one keeps what they have. */
function themeMigration({ theme }: StoredSettings): Migration {
  return theme == null
    ? { patch: { theme: 'light' }, applied: ['theme kept as light'] }
    : nothingToDo;
}

interface DevToolsMigration<Settings> {
  settings: Settings | null;
  production: boolean;
  save: (patch: SettingsPatch) => Promise<unknown>;
}

/** Takes the developer tools away from released apps once; who switches them on again keeps them. */
export async function migrateDevToolsDefault<Settings extends StoredSettings>({
  settings,
  production,
  save,
}: DevToolsMigration<Settings>): Promise<Settings | null> {
  if (!settings || !production || settings.devToolsDefaultMigrated === true) return settings;
  const patch: SettingsPatch = { devToolsDefaultMigrated: true };
  if (settings.enableDevTools === true) patch.enableDevTools = false;
  try {
    await save(patch);
  } catch {
    // Not marked as done, so the next start tries again.
    return settings;
  }
  return { ...settings, ...patch };
}
