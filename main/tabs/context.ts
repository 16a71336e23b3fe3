import type { Capabilities } from '@common/shell/records';
import type { ShortcutName, ShortcutSettings } from '@common/settings/records';
import type { PauseState } from '@common/time-assistant/pause';
import type { TimerStartRequest } from '@common/timers/records';
import type { SessionManager } from '@main/accounts/session-manager';
import type { DataManager } from '@main/data/data-manager';
import type { LinkContext } from '@main/document-editor/service/link-context';
import type { MainWindowContext } from '@main/shared/windows/main-window-context';
import type { WindowRequest } from '@main/shared/windows/requests';
import type { MenuItemConstructorOptions } from 'electron';
import type { PowerProfileManager } from './lifecycle/power-profile-manager';
import type { TabStateManager } from './saved/tab-state-manager';

/** The app as the tabbed window needs it. */
export interface WindowManagerContext extends MainWindowContext {
  readonly dataManager: DataManager;
  readonly sessionManager: SessionManager;
  readonly tabStateManager: TabStateManager;
  readonly powerProfileManager: PowerProfileManager;
  /** Whether the link was the app's own and is taken care of. */
  handleDocumentEditorLink(url: string, context?: Partial<LinkContext>): boolean;
  buildShowTimerMenuItems(): MenuItemConstructorOptions[];
  buildHelpMenuItems(): MenuItemConstructorOptions[];
  startTimerForTask(request: TimerStartRequest): Promise<boolean>;
  getOptionsMenuContext(): OptionsMenuContext;
  readonly optionsMenuActions: OptionsMenuActions;
  applyDockMenu(shortcuts?: ShortcutSettings): void;
  isTimeAssistantRecording(): boolean;
}

export interface OptionsMenuContext {
  capabilities: Readonly<Capabilities>;
  timerVisible: boolean;
  shortcuts: Partial<Record<ShortcutName, string>>;
  selectedTimer: { name: string } | null;
  updatesManaged: boolean;
  timeAssistantPause: PauseState;
}

/** What the options menu and the command palette of the tabbed window can do. */
export interface OptionsMenuActions {
  toggleTimer(): void;
  openTimeAssistant(): void;
  openNotepad(): void;
  openQuickAddTask(): void;
  openQuickLogTime(): void;
  openQuickLogTimeWithText(text: string): void;
  openManageAccounts(options?: WindowRequest): void;
  openSettings(options?: WindowRequest): void;
  quit(): void;
  logTime(): void;
  showTimeSummary(): void;
  checkForUpdates(options?: WindowRequest): void;
  openReportProblem(options?: WindowRequest): void;
  openSendFeedback(options?: WindowRequest): void;
  pauseTimeAssistant(minutes?: number): void;
  resumeTimeAssistant(): void;
}
