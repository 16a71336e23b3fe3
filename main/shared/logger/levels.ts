import type { LogLevel } from '@common/logging/records';

const LOG_LEVELS: readonly LogLevel[] = ['DEBUG', 'INFO', 'WARN', 'ERROR'];

const PACKAGED_LEVELS: readonly LogLevel[] = ['INFO', 'WARN', 'ERROR'];

/** What the default levels depend on. */
interface BuildFacts {
  isPackaged: boolean;
  environment: NodeJS.ProcessEnv;
}

/** The levels written until the stored setting is known. */
export function resolveDefaultLogLevels({ isPackaged, environment }: BuildFacts): LogLevel[] {
  const lowest = LOG_LEVELS.findIndex(
    (level) => level === environment.LVDESK_LOG_LEVEL?.toUpperCase(),
  );
  if (lowest >= 0) return LOG_LEVELS.slice(lowest);
  return [...(isPackaged ? PACKAGED_LEVELS : LOG_LEVELS)];
}

interface LevelSettings {
  logLevels?: unknown;
  logLevelsMigratedToInfo?: boolean;
}

type LevelPatch = {
  logLevels?: LogLevel[];
  logLevelsMigratedToInfo: true;
};

interface LevelMigration<Settings> extends BuildFacts {
  settings: Settings | null;
  save: (patch: LevelPatch) => Promise<unknown>;
}

/**
 * Early packaged builds stored all four levels as their default. Takes such a stored list back to
 * the levels of a packaged build, once; a list that the user chose stays.
 */
export async function migrateLegacyLogLevels<Settings extends LevelSettings>({
  settings,
  isPackaged,
  environment,
  save,
}: LevelMigration<Settings>): Promise<Settings | null> {
  if (!settings || !isPackaged || environment.LVDESK_LOG_LEVEL) return settings;
  if (settings.logLevelsMigratedToInfo === true) return settings;

  const patch: LevelPatch = { logLevelsMigratedToInfo: true };
  if (holdsAllLevels(settings.logLevels)) patch.logLevels = [...PACKAGED_LEVELS];
  try {
    await save(patch);
  } catch {
    // Not marked as done, so the next start tries again.
    return settings;
  }
  return { ...settings, ...patch };
}

function holdsAllLevels(stored: unknown): boolean {
  return (
    Array.isArray(stored) &&
    stored.length === LOG_LEVELS.length &&
    LOG_LEVELS.every((level) => stored.includes(level))
  );
}
