import { messageOf } from '@common/errors/message-of';
import { defaultPageSettings, pageSettingsOf } from '@common/settings/page-settings';
import type {
  PageSettings,
  SettingsPatch,
  SettingsRecord,
  SettingsSave,
} from '@common/settings/records';
import { isProductionBuild } from './build-identity';
import { log } from './logger';

interface SettingsStore {
  loadSettings(): Promise<SettingsRecord | null>;
}

interface ChangeableStore extends SettingsStore {
  saveSettings(save: SettingsSave): Promise<SettingsRecord | null>;
}

/** The settings that the main process goes by now: complete, also when none can be read. */
export async function readSettings(store: SettingsStore): Promise<PageSettings> {
  try {
    return settingsOf(await store.loadSettings());
  } catch (error) {
    log('ERROR', 'Settings', 'Could not read the settings', { error: messageOf(error) });
    return settingsOf(null);
  }
}

/** Answers them as they are then; null when there are none to change. */
export async function changeStoredSettings(
  store: ChangeableStore,
  patch: SettingsPatch,
): Promise<SettingsRecord | null> {
  const stored = await store.loadSettings();
  return stored && store.saveSettings({ ...patch, _id: stored._id });
}

/** Stored settings, with a default for each that is missing. */
export function settingsOf(stored: SettingsRecord | null): PageSettings {
  const defaults = defaultPageSettings();
  return {
    ...(stored ? pageSettingsOf(stored, defaults) : defaults),
    enableDevTools: resolveEnableDevTools(stored ?? {}, isProductionBuild()),
  };
}

/** Who never chose has the developer tools in builds that are not released. */
export function resolveEnableDevTools(
  { enableDevTools }: Partial<SettingsRecord>,
  production: boolean,
): boolean {
  return typeof enableDevTools === 'boolean' ? enableDevTools : !production;
}
