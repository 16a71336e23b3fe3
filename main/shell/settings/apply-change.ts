import type { SettingsPatch, SettingsRecord, ShortcutSettings } from '@common/settings/records';
import { changedKeysOf, touches } from '@common/settings/patch';
import { notifySwitchChanged } from '@main/ai/availability';
import { sendToOtherPages, sendToPage } from '@main/shared/registration';
import type { WebContents } from 'electron';
import type { IpcContext } from '../contexts';
import { log } from '@main/shared/logger';
import { changeStoredSettings } from '@main/shared/settings';
import { planSettingsApply, type SettingsApplyPlan } from './apply-plan';
import { applyToTimeAssistant } from './apply-to-time-assistant';
import { completeShortcuts } from './complete-shortcuts';
import { setOnTop } from '@main/shared/windows/in-sight';

/** All that a changed setting can reach. */
export type SettingsContext = Pick<
  IpcContext,
  | 'applyDockMenu'
  | 'askWhereToSaveDownloads'
  | 'capabilities'
  | 'dataManager'
  | 'documentEditorService'
  | 'logger'
  | 'registerGlobalShortcuts'
  | 'settingsWindow'
  | 'tabWindowManager'
  | 'timeAssistantService'
  | 'timeTrackingPipeline'
  | 'timerAppWindow'
  | 'trayHandler'
>;

/**
 * Brings the running app in line with settings that a page saved. The page that did needs no
 * notice of its own change.
 */
export async function followSettingsChange(
  context: SettingsContext,
  changedKeys: string[],
  sender?: WebContents,
): Promise<void> {
  if (changedKeys.length === 0) return;
  log('INFO', 'Settings', 'Settings changed', { keys: changedKeys });
  try {
    const settings = await context.dataManager.loadSettings();
    if (settings) applyChange(context, settings, changedKeys, sender);
  } catch (error) {
    log('ERROR', 'Settings', 'Could not read settings to apply a change', {
      keys: changedKeys,
      error: String(error),
    });
  }
}

/** Saves settings for a page that can't, and lets the whole app follow. False: nothing was saved. */
export async function saveSettings(
  context: SettingsContext,
  patch: SettingsPatch,
): Promise<boolean> {
  const settings = await changeStoredSettings(context.dataManager, patch);
  if (!settings) return false;
  applyChange(context, settings, changedKeysOf(patch));
  return true;
}

function applyChange(
  context: SettingsContext,
  settings: SettingsRecord,
  changedKeys: string[],
  sender?: WebContents,
): void {
  const plan = planSettingsApply(settings, changedKeys);
  if (plan.logLevels) context.logger.setLogLevels(plan.logLevels);
  if (plan.stayOnTop !== undefined && context.timerAppWindow) {
    setOnTop(context.timerAppWindow, plan.stayOnTop);
  }
  applyToTabWindow(context, plan);
  if (plan.documentEditor && context.capabilities.documentEditor) {
    context.documentEditorService?.updateSettings(settings);
  }
  if (touches(changedKeys, 'aiFeaturesEnabled')) notifySwitchChanged();
  if (plan.timeAssistant) applyToTimeAssistant(context, settings, plan.timeAssistant);
  if (plan.tray) context.trayHandler?.updateFromSettings(settings);
  if (plan.shortcuts) applyShortcuts(context, plan.shortcuts);
  sendToOtherPages(sender, 'settings-updated', { changedKeys });
}

function applyToTabWindow(context: SettingsContext, plan: SettingsApplyPlan): void {
  const { tabWindowManager } = context;
  const { externalLinkTarget, dockBadgeCount, askWhereToSaveDownloads, enableDevTools } = plan;
  if (askWhereToSaveDownloads !== undefined) {
    context.askWhereToSaveDownloads = askWhereToSaveDownloads;
    tabWindowManager?.setAskWhereToSaveDownloads(askWhereToSaveDownloads);
  }
  if (externalLinkTarget !== undefined) tabWindowManager?.setExternalLinkTarget(externalLinkTarget);
  if (dockBadgeCount !== undefined) tabWindowManager?.setBadgeSource(dockBadgeCount);
  if (enableDevTools !== undefined) tabWindowManager?.setEnableDevTools(enableDevTools);
}

/** Registers the global shortcuts anew and shows them wherever they are named. */
export function applyShortcuts(context: SettingsContext, changed: Partial<ShortcutSettings>): void {
  const shortcuts = completeShortcuts(changed);
  log('INFO', 'Shortcuts', 'Shortcuts changed, re-registering', shortcuts);
  const status = context.registerGlobalShortcuts(shortcuts);
  sendToPage(context.settingsWindow?.webContents, 'shortcut-status', status);
  context.applyDockMenu(shortcuts);
}
