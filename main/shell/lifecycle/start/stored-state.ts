import type { AccountRecord } from '@common/accounts/records';
import { applyPatch } from '@common/settings/patch';
import type { SettingsPatch, SettingsRecord } from '@common/settings/records';
import { toThemeSource } from '@common/theme';
import { resumeAccountIdChanges } from '@main/data/account-carry-over';
import { currentAccountId } from '@main/shared/account-ids';
import { moveAccountNotes } from '@main/notepad';
import { app, nativeTheme } from 'electron';
import { migrateLegacyLogLevels, setLogLevels } from '@main/shared/logger';
import {
  migrateDevToolsDefault,
  movedShortcutDefaults,
  settingsMigrationPatch,
} from '../../settings/migrations';
import { backgroundFor } from '../app-actions';
import { isProductionBuild } from '@main/shared/build-identity';
import { reconcileAutoLaunch } from '../login-item';
import type { RunningApp } from '../running-app';

/** What the app knows of its user. */
export interface StoredState {
  settings: SettingsRecord | null;
  accounts: readonly AccountRecord[];
}

/** What can't be read counts as absent. */
export async function readStoredState({ dataManager }: RunningApp): Promise<StoredState> {
  const [settings, accounts] = await Promise.all([
    dataManager.loadSettings().catch(() => null),
    dataManager.getAccounts().catch(() => []),
  ]);
  return { settings, accounts };
}

/** The settings, brought up to this version and applied; null when there are none to read. */
export async function takeUpSettings(running: RunningApp): Promise<SettingsRecord | null> {
  let settings: SettingsRecord | null = null;
  try {
    settings = await running.dataManager.loadSettings();
    settings &&= await bringUpToDate(settings, running);
  } catch (error) {
    // Settings that can't be brought up to date still hold.
    const data = { error: String(error) };
    running.logger.log('ERROR', 'Settings', 'The settings could not be taken up', data);
  }
  if (settings?.logLevels && !process.env.LVDESK_LOG_LEVEL) setLogLevels(settings.logLevels);
  nativeTheme.themeSource = toThemeSource(settings?.theme);
  running.defaultBackgroundColor = backgroundFor(settings?.theme);
  return settings;
}

async function bringUpToDate(
  stored: SettingsRecord,
  { dataManager, logger }: RunningApp,
): Promise<SettingsRecord> {
  const save = (patch: SettingsPatch): Promise<unknown> =>
    dataManager.saveSettings({ _id: stored._id, ...patch });
  const { log } = logger;

  /** The start goes on with the new values also when they could not be saved. */
  async function migrate(
    patch: SettingsPatch,
    { component, saved, unsaved, data }: MigrationRecord,
  ): Promise<void> {
    if (Object.keys(patch).length === 0) return;
    settings = applyPatch(settings, patch);
    try {
      await save(patch);
      log('INFO', component, saved, data);
    } catch (error) {
      log('WARN', component, unsaved, { error: String(error) });
    }
  }

  let settings = stored;
  const shortcuts = movedShortcutDefaults(settings);
  await migrate(shortcuts, {
    component: 'Shortcuts',
    saved: 'Migrated default shortcuts from Ctrl+Shift to Ctrl+Alt',
    unsaved: 'Could not persist shortcut migration',
    data: shortcuts,
  });
  const { patch, applied } = settingsMigrationPatch(settings);
  await migrate(patch, {
    component: 'Settings',
    saved: 'Migrated settings',
    unsaved: 'Could not persist the settings migration; it runs again next launch',
    data: { applied },
  });

  const { isPackaged } = app;
  const production = isProductionBuild();
  const build = { isPackaged, environment: process.env };
  settings = (await migrateLegacyLogLevels({ settings, ...build, save })) ?? settings;
  settings = (await migrateDevToolsDefault({ settings, production, save })) ?? settings;
  if (isPackaged) void reconcileAutoLaunch(settings.startOnLaunch, logger, { save });
  return settings;
}

interface MigrationRecord {
  component: string;
  saved: string;
  unsaved: string;
  data: object;
}

/** The accounts, with what earlier runs left to be moved to new account ids. */
export async function takeUpAccounts(
  running: RunningApp,
  settings: SettingsRecord | null,
): Promise<AccountRecord[]> {
  const { dataManager, tabStateManager, logger, timeAssistantService } = running;
  let accounts: AccountRecord[] = [];
  try {
    accounts = await dataManager.getAccounts();
    logger.log('INFO', 'Accounts', 'Accounts loaded on startup', { count: accounts.length });
    await resumeAccountIdChanges(accounts, {
      dataManager,
      tabStateManager,
      moveAccountNotes,
      logger,
      timeAssistantService,
    });
    if (settings?.lastSelectedAccountUuid) {
      settings.lastSelectedAccountUuid = currentAccountId(settings.lastSelectedAccountUuid);
    }
    tabStateManager.migrateToAccountIds(accounts);
    await tabStateManager.repairTabOwners(accounts, () => dataManager.knowsAllAccounts());
  } catch (error) {
    // Without the accounts that are there the app would show itself as new.
    const data = { error: String(error) };
    logger.log('ERROR', 'Accounts', 'The accounts could not be taken up', data);
  }
  return accounts;
}
