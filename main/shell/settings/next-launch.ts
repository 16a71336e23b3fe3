import { messageOf } from '@common/errors/message-of';
import type {
  AppFlags,
  AppMode,
  AppSelection,
  Outcome,
  RelaunchResult,
} from '@common/shell/records';
import type { MainSettings } from '@common/settings/records';
import { installAtQuit, isUpdateDownloading } from '@main/support/updater';
import { app } from 'electron';
import {
  appsForSelection,
  documentEditorWanted,
  isAppMode,
  selectionForApps,
} from '../app-mode/app-mode';
import type { IpcContext } from '../contexts';
import { relaunchApp } from '@main/shared/relaunch';
import { log } from '@main/shared/logger';
import { changeStoredSettings } from '@main/shared/settings';

export type LaunchContext = Pick<
  IpcContext,
  | 'appMode'
  | 'capabilities'
  | 'dataManager'
  | 'getUpdateChannel'
  | 'platformString'
  | 'requestUserQuit'
>;

/** How the app runs, and how it will run when it is started again. */
export async function appFlags(context: LaunchContext): Promise<AppFlags> {
  const { appMode, capabilities, platformString } = context;
  const running = { mode: appMode, documentEditor: capabilities.documentEditor };
  const stored = await storedSelection(context);
  return {
    platform: platformString,
    isDev: false,
    version: app.getVersion(),
    channel: context.getUpdateChannel(),
    simulateFirstRun: process.env.LV_SIMULATE_FIRST_RUN === '1',
    appMode,
    storedAppMode: stored?.mode ?? appMode,
    apps: appsForSelection(running),
    storedApps: appsForSelection(stored ?? running),
    capabilities: { ...capabilities },
  };
}

async function storedSelection({
  dataManager,
  appMode,
}: LaunchContext): Promise<{ mode: AppMode; documentEditor: boolean } | null> {
  const settings = await dataManager.loadSettings().catch(() => null);
  if (!settings) return null;
  const mode = isAppMode(settings.appMode) ? settings.appMode : appMode;
  return { mode, documentEditor: documentEditorWanted(settings) };
}

export function saveAppMode(context: LaunchContext, mode: AppMode): Promise<Outcome> {
  if (!isAppMode(mode)) {
    return Promise.resolve({ success: false, error: `Unknown app mode: ${String(mode)}` });
  }
  return save(context, { appMode: mode }, () => {
    log('INFO', 'AppMode', 'App mode saved, takes effect on next launch', { mode });
  });
}

export function saveAppSelection(context: LaunchContext, apps: AppSelection): Promise<Outcome> {
  const selection = selectionForApps(apps);
  if (!selection) return Promise.resolve({ success: false, error: 'Choose at least one app.' });
  const { mode: appMode, documentEditorEnabled } = selection;
  return save(context, { appMode, documentEditorEnabled }, () => {
    log('INFO', 'AppMode', 'App selection saved, takes effect on next launch', selection);
  });
}

async function save(
  { dataManager }: LaunchContext,
  patch: Partial<MainSettings>,
  onSaved: () => void,
): Promise<Outcome> {
  try {
    const settings = await changeStoredSettings(dataManager, patch);
    if (!settings) return { success: false, error: 'No settings document' };
    onSaved();
    return { success: true };
  } catch (error) {
    return { success: false, error: messageOf(error) };
  }
}

/** A restart would throw away what is downloaded of an update. */
export async function relaunchNow({
  requestUserQuit,
}: Pick<IpcContext, 'requestUserQuit'>): Promise<RelaunchResult> {
  if (isUpdateDownloading()) {
    log('INFO', 'AppMode', 'Relaunch deferred: an update is downloading');
    return { relaunched: false, reason: 'update-downloading' };
  }
  const isEnding = await requestUserQuit(() => {
    // Its installer would end an app that has only just started again.
    if (!installAtQuit()) relaunchApp();
  });
  return isEnding ? { relaunched: true } : { relaunched: false, reason: 'kept-open' };
}
