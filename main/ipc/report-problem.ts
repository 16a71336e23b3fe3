import { getChannel, isManagedBuild } from '@main/shared/build-identity';
import { handle, listen } from '@main/shared/registration';
import type { IpcContext } from '@main/shell/contexts';
import { buildReport, redactOptionsFor } from '@main/support/report/build-report';
import { crashEventLog } from '@main/support/report/crash-event-log';
import type { TabCounts } from '@main/support/report/diagnostics';
import { KeptReports } from '@main/support/report/kept-reports';
import { app, powerMonitor, screen } from 'electron';
import os from 'node:os';
import path from 'node:path';

type Context = Pick<
  IpcContext,
  | 'appMode'
  | 'capabilities'
  | 'dataManager'
  | 'getUpdateState'
  | 'logger'
  | 'powerProfileManager'
  | 'tabStateManager'
  | 'tabWindowManager'
>;

export function tabCounts({ tabStateManager, tabWindowManager }: Context): TabCounts {
  const { open = null, loaded = null } = tabWindowManager?.countTabs() ?? {};
  return { ...tabStateManager.countSaved(), open, loaded };
}

export function register(context: Context): void {
  const person = {
    getAccounts: () => context.dataManager.getAccounts(),
    homeDir: os.homedir(),
    computerNames: [os.hostname(), path.basename(os.homedir())],
  };
  const build = () =>
    buildReport({
      ...person,
      app,
      screen,
      powerMonitor,
      appMode: context.appMode,
      capabilities: context.capabilities,
      getChannel,
      managedBuild: isManagedBuild,
      getUpdateState: () => context.getUpdateState(),
      powerProfile: () => context.powerProfileManager?.profile.name ?? null,
      loadTimers: () => context.dataManager.loadTimers(),
      tabCounts: () => tabCounts(context),
      crashEvents: crashEventLog.list,
      logDir: context.logger.getLogDir(),
      flushLogs: context.logger.flushSync,
    });
  const reports = new KeptReports(build, () => redactOptionsFor(person));
  handle('report-problem-preview', ({ sender }) => reports.preview(sender));
  handle('report-problem-save', ({ sender }, report) => reports.save(sender, report?.note));
  listen('report-problem-reveal', ({ sender }) => reports.reveal(sender));
}
