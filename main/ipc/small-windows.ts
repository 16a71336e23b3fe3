import type { MessageChannel } from '@common/bridge/wire';
import type { IpcContext } from '@main/shell/contexts';
import { keptDrafts } from '@main/shell/windows/kept-drafts';
import type { SmallWindows } from '@main/shell/windows/small-windows';
import type { SmallWindowName } from '@main/shell/windows/window-table';
import { BrowserWindow, type IpcMainEvent } from 'electron';
import { handle, listen } from '@main/shared/registration';
import { readSettings } from '@main/shared/settings';

const closings = {
  'close-log-time-window': 'logTime',
  'close-quick-add-task-window': 'quickAddTask',
  'close-notepad-window': 'notepad',
  'close-settings-window': 'settings',
  'close-manage-accounts-window': 'manageAccounts',
  'close-report-problem-window': 'reportProblem',
  'close-send-feedback-window': 'sendFeedback',
  'close-update-window': 'update',
  'close-debug-window': 'debug',
  'close-general-debug-window': 'generalDebug',
  'close-select-task-window': 'selectTask',
  'close-add-timer-window': 'addTimer',
} as const satisfies Partial<Record<MessageChannel, SmallWindowName>>;

export function register(
  { dataManager }: Pick<IpcContext, 'dataManager'>,
  windows: SmallWindows,
): void {
  registerOpeners(windows);
  registerHandOvers(windows);
  handle('get-update-info', async () => {
    const update = windows.offeredUpdate();
    if (!update) return null;
    const { hideChangelog } = await readSettings(dataManager);
    return { ...update, hideChangelog };
  });
}

function registerOpeners(windows: SmallWindows): void {
  for (const [channel, name] of Object.entries(closings)) {
    listen(channel as keyof typeof closings, () => windows.close(name));
  }
  listen('open-settings-window', (event, tab) => {
    windows.showSettings({ ...fromPage(event), tab: tab ?? undefined });
  });
  listen('open-manage-accounts-window', (event) => windows.showManageAccounts(fromPage(event)));
  listen('open-report-problem-window', (event) => windows.showReportProblem(fromPage(event)));
  listen('open-send-feedback-window', (event) => windows.showSendFeedback(fromPage(event)));
  listen('open-update-window', (event) => windows.showUpdateWindow(fromPage(event)));
  listen('open-debug-window', () => windows.showDebugWindow());
}

/** The asking page's window as the parent; the app's own requests have none. */
function fromPage(event: IpcMainEvent | null) {
  const parentWindow = event && BrowserWindow.fromWebContents(event.sender);
  return parentWindow ? { fromRenderer: true, parentWindow } : {};
}

function registerHandOvers({ quick, task }: SmallWindows): void {
  listen('open-log-time-window', (_event, timer) => task.openLogTime(timer));
  handle('get-log-time-window-data', () => task.logTime.handOver?.timer ?? null);

  handle('take-quick-log-time-prefill', ({ sender }) => quick.takePrefill(sender));
  listen('close-quick-log-time-window', (_event, isNextAsked) =>
    quick.closeQuickLogTime(isNextAsked),
  );

  listen('open-quick-add-task-window', ({ sender }, data) =>
    quick.openQuickAddTaskFor(sender, data ?? null),
  );
  handle('get-quick-add-task-window-data', () => quick.takeQuickAddTaskData());
  listen('quick-add-task-created', (_event, created) => quick.tellOfCreatedTask(created));

  handle('keep-draft', (_event, name, text) => keptDrafts[name].keep(text));
  handle('get-kept-draft', (_event, name) => keptDrafts[name].read());

  handle('toggle-notepad-panel', (_event, panel) => quick.toggleNotepadPanel(panel));

  listen('open-select-task-window', ({ sender }, request) =>
    task.openSelectTask(sender, request ?? null),
  );
  handle('get-select-task-window-data', () => task.selectTask.handOver?.request ?? null);
  listen('select-task-window-result', (_event, selected) => task.giveSelectedTask(selected));

  listen('open-add-timer-window', ({ sender }, request) => task.openAddTimer(sender, request));
  handle('get-add-timer-window-data', () => task.addTimer.handOver?.request ?? null);
  listen('add-timer-window-result', (_event, result) => task.giveAddedTimer(result));
}
