import type { PaletteCommand } from '@common/palette/commands';
import { toAccountMenuEntry } from '@common/tabs/account-menu-entry';
import type { PaletteItem } from '@common/tabs/records';
import type { TabWindowParts } from '../parts';
import { reloadActiveTab, setActiveZoom, stepActiveZoom } from './active-page';
import { overTabWindow } from './options-commands';

type ChosenItem = Pick<PaletteItem, 'arg' | 'text'> & { command: PaletteCommand };

/** Runs what was chosen in the command palette. */
export function runPaletteCommand(
  parts: TabWindowParts,
  { command, arg = '', text }: ChosenItem,
): void {
  const { optionsMenuActions: actions } = parts.context;
  const request = overTabWindow(parts.window);
  switch (command) {
    case 'start-timer-for-tab':
      return void parts.activeTabTimer.startTimerForActiveTab();
    case 'toggle-timer':
      return actions.toggleTimer();
    case 'log-time':
      return actions.logTime();
    case 'time-summary':
      return actions.showTimeSummary();
    case 'quick-log-time':
      return text ? actions.openQuickLogTimeWithText(text) : actions.openQuickLogTime();
    case 'quick-add-task':
      return actions.openQuickAddTask();
    case 'time-assistant':
      return actions.openTimeAssistant();
    case 'pause-time-assistant':
      return actions.pauseTimeAssistant(arg ? Number(arg) : undefined);
    case 'resume-time-assistant':
      return actions.resumeTimeAssistant();
    case 'notepad':
      return actions.openNotepad();

    case 'new-tab':
      return parts.sendToRenderer('command-palette-command', { command });
    case 'reopen-closed-tab':
    case 'next-tab':
    case 'previous-tab':
      return parts.tabKeys.send({ command });
    case 'switch-tab':
      return parts.sendToRenderer('tab-activate-requested', { tabId: arg });
    case 'reload-tab':
      return reloadActiveTab(parts);
    case 'close-tab':
      return parts.sendToRenderer('close-active-tab');
    case 'zoom-in':
      return stepActiveZoom(parts, 1);
    case 'zoom-out':
      return stepActiveZoom(parts, -1);
    case 'zoom-to':
      return setActiveZoom(parts, Number(arg));

    case 'copy-link':
    case 'find':
    case 'print':
    case 'send-feedback':
    case 'report-problem':
    case 'help':
    case 'quit':
      return parts.tabMenu.runOptionsCommand(command);

    case 'switch-account':
      return void switchAccountFromPalette(parts, arg);
    case 'manage-accounts':
      return actions.openManageAccounts(request);
    case 'settings':
      return actions.openSettings(request);
    case 'check-for-updates':
      return actions.checkForUpdates(request);
    default:
      command satisfies never;
  }
}

/** The strip switches, as it does when the user chooses in its account menu. */
async function switchAccountFromPalette(parts: TabWindowParts, accountUuid: string): Promise<void> {
  const { state, context } = parts;
  const chosen = parts.accountChoice.chosenAccount();
  const account = await context.dataManager.getAccount({ uuid: accountUuid }).catch(() => null);
  const hasChosenAnother = chosen !== parts.accountChoice.chosenAccount();
  if (!account || accountUuid === chosen || hasChosenAnother || !parts.window) return;
  const data = { from: state.accountUuid, to: accountUuid };
  parts.log('INFO', 'command-palette: switching account', data);
  const { name: accountName } = toAccountMenuEntry(account);
  parts.accountChoice.switchAccount({ accountUuid, accountName });
}
