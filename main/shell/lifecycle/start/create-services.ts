import type { SettingsRecord } from '@common/settings/records';
import { sendToPage } from '@main/shared/registration';
import { writeAtSessionEnd } from '@main/shared/session-end';
import { PerfMonitor } from '@main/tabs/lifecycle/perf-monitor';
import { PowerProfileManager } from '@main/tabs/lifecycle/power-profile-manager';
import { TabWindowManager } from '@main/tabs/tab-window-manager';
import { TimeAssistantService } from '@main/time-assistant/time-assistant-service';
import { TimeTrackingPipeline } from '@main/time-assistant/pipeline/time-tracking-pipeline';
import type { Tuning } from '@main/time-assistant/tuning';
import { TimerAppWindowManager } from '@main/timer/timer-app-window-manager';
import { app } from 'electron';
import path from 'node:path';
import type { IpcContext } from '../../contexts';
import type { Shell } from './compose-shell';
import { createDocumentEditor } from './create-document-editor';
import { primaryWindow, tabWindowOf } from '../main-windows';
import type { RunningApp } from '../running-app';
import { createWindowManagerContext } from './window-manager-context';

/** Creates the Time Assistant. It records once `mayBegin`, when the user has it on. */
export function createTimeAssistant(
  running: RunningApp,
  settings: SettingsRecord | null,
  mayBegin: Promise<void>,
): void {
  const { dataManager, powerProfileManager, logger } = running;
  const service = new TimeAssistantService({ dataManager, powerProfileManager, log: logger.log });
  writeAtSessionEnd('recorded activity', () => service.flushEvents());
  service.onStatusChange((status) => {
    if (tabWindowOf(running)) {
      const channel = 'time-assistant-status-changed';
      running.tabWindowManager?.sendToTimeAssistantTabs(channel, status);
    }
    running.trayHandler?.setTimeAssistantStatus(status);
  });
  const pipeline = new TimeTrackingPipeline(dataManager, thresholdsOf(settings));
  pipeline.setGuessOptions({ ownAppIds: [app.getName(), path.basename(process.execPath)] });
  running.timeAssistantService = service;
  running.timeTrackingPipeline = pipeline;

  if (!settings || !running.capabilities.timeAssistant) return;
  const begin = async (): Promise<void> => {
    // Without its privacy rules it doesn't record.
    service.updateSettings(settings);
    if (settings.lastSelectedAccountUuid) service.setAccountUuid(settings.lastSelectedAccountUuid);
    await mayBegin;
    if (app.mustQuit) return;
    const isOn = settings.timeAssistantEnabled === true;
    await Promise.all([isOn && service.start(), service.loadAppInfoCache()]);
  };
  begin().catch((error: unknown) => {
    const data = { error: String(error) };
    running.logger.log('ERROR', 'TimeAssistant', 'The Time Assistant did not start', data);
  });
}

/** Settings count in seconds. */
function thresholdsOf(settings: SettingsRecord | null): Partial<Tuning> {
  const { timeAssistantMinDuration, timeAssistantIdleTimeout } = settings ?? {};
  return {
    ...(timeAssistantMinDuration && { minSessionDurationMs: timeAssistantMinDuration * 1000 }),
    ...(timeAssistantIdleTimeout && { softIdleThresholdMs: timeAssistantIdleTimeout * 1000 }),
  };
}

/** Creates the owners of the main windows and the document editor, in every app mode. */
export function createWindowOwners(shell: Shell, ipcContext: IpcContext): void {
  const { running } = shell;
  const powerProfileManager = new PowerProfileManager(running.logger);
  running.powerProfileManager = powerProfileManager;
  powerProfileManager.on('profile-changed', (profile) =>
    sendToPage(primaryWindow(running)?.webContents, 'power-profile-changed', profile),
  );

  const context = createWindowManagerContext({ ...shell, ipcContext, powerProfileManager });
  running.tabWindowManager = new TabWindowManager(context);
  running.timerAppWindowManager = new TimerAppWindowManager(context);
  createDocumentEditor(shell, ipcContext);
}

/** Has idle tabs unloaded, for those whose settings ask for it. */
export function watchIdleTabs(running: RunningApp, settings: SettingsRecord | null): void {
  const { logger, tabWindowManager, powerProfileManager, capabilities } = running;
  const evictionEnabled = capabilities.tabEviction && settings?.perfTabEvictionEnabled === true;
  if (!evictionEnabled || !tabWindowManager || !powerProfileManager) return;
  const options = { logger, tabWindowManager, powerProfileManager, evictionEnabled };
  const monitor = new PerfMonitor(options);
  monitor.start();
  app.once('will-quit', () => monitor.stop());
}
