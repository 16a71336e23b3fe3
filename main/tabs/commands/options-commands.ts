import { BUILD_CONFIG } from '@common/build-config';
import { openExternalSafe } from '@main/shared/external-links';
import type { WindowRequest } from '@main/shared/windows/requests';
import type { TabWindowParts } from '../parts';
import { printActiveTab, setActiveZoom, stepActiveZoom } from './active-page';

/** The options menu stays open after these. */
export const KEEP_OPEN_COMMANDS: ReadonlySet<string> = new Set([
  'zoom-out',
  'zoom-in',
  'zoom-reset',
]);

/** What the options menu can do; the command palette does some of it the same way. */
export const OPTIONS_COMMANDS: ReadonlyMap<string, (parts: TabWindowParts) => void> = new Map(
  Object.entries<(parts: TabWindowParts) => void>({
    'show-timer': ({ context }) => context.optionsMenuActions.toggleTimer(),
    'hide-timer': ({ context }) => context.optionsMenuActions.toggleTimer(),
    'time-assistant': ({ context }) => context.optionsMenuActions.openTimeAssistant(),
    notepad: ({ context }) => context.optionsMenuActions.openNotepad(),
    'quick-add-task': ({ context }) => context.optionsMenuActions.openQuickAddTask(),
    'quick-log-time': ({ context }) => context.optionsMenuActions.openQuickLogTime(),
    'command-palette': ({ commandPalette }) => commandPalette.request(),

    'copy-link': (parts) => parts.sendToRenderer('options-menu-command', { command: 'copy-link' }),
    find: ({ findBar }) => findBar.open(),
    'zoom-out': (parts) => stepActiveZoom(parts, -1),
    'zoom-in': (parts) => stepActiveZoom(parts, 1),
    'zoom-reset': (parts) => setActiveZoom(parts, 100),
    print: printActiveTab,

    'manage-accounts': ({ context, window }) =>
      context.optionsMenuActions.openManageAccounts(overTabWindow(window)),
    settings: ({ context, window }) =>
      context.optionsMenuActions.openSettings(overTabWindow(window)),
    'send-feedback': ({ context, window }) =>
      context.optionsMenuActions.openSendFeedback(overTabWindow(window)),
    'report-problem': ({ context, window }) =>
      context.optionsMenuActions.openReportProblem(overTabWindow(window)),
    help: () => openExternalSafe(BUILD_CONFIG.helpPage, 'options:help'),
    quit: ({ context }) => context.optionsMenuActions.quit(),
  }),
);

/** The small windows open over the tabbed window, as if its page had asked. */
export function overTabWindow(parentWindow: TabWindowParts['window']): WindowRequest {
  return { fromRenderer: true, parentWindow };
}
