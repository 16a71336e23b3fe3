/**
 * How the entry hands its objects to the rest of the main process. Objects that start-up creates
 * later, and windows, are getters: read them when you act and keep no copy.
 */
import type { AppMode, Capabilities, Platform } from '@common/shell/records';
import type { ShortcutSettings, ShortcutStatus, ThemeSetting } from '@common/settings/records';
import type { UpdateState } from '@common/updates/records';
import type { SessionManager } from '@main/accounts/session-manager';
import type { DataManager } from '@main/data/data-manager';
import type { DocumentEditorService } from '@main/document-editor/service/document-editor-service';
import type { DocumentEditorUploadToast } from '@main/document-editor/toast/upload-toast';
import type { BrowserWindow } from 'electron';
import type { Logger } from '@main/shared/logger';
import type { CloseAction } from '@main/shared/windows/closing';
import type { PowerProfileManager } from '@main/tabs/lifecycle/power-profile-manager';
import type { TabStateManager } from '@main/tabs/saved/tab-state-manager';
import type { TabWindowManager } from '@main/tabs/tab-window-manager';
import type { TimeTrackingPipeline } from '@main/time-assistant/pipeline/time-tracking-pipeline';
import type { TimeAssistantService } from '@main/time-assistant/time-assistant-service';
import type { TimerStartBroker } from '@main/timer/requests/timer-start-broker';
import type { TimerAppWindowManager } from '@main/timer/timer-app-window-manager';
import type { TimeSummaryRequest } from '@main/timer/requests/time-summary-request';
import type { TrayHandler } from './menus/tray';
import type { WindowRequest } from '@main/shared/windows/requests';

export interface IpcContext {
  readonly dataManager: DataManager;
  readonly logger: Logger;
  readonly sessionManager: SessionManager;
  readonly tabStateManager: TabStateManager;
  setupMenu(): Promise<void>;
  openTimeAssistantTab(): Promise<void>;
  registerGlobalShortcuts(shortcuts: ShortcutSettings): ShortcutStatus;
  getShortcutStatus(): ShortcutStatus;
  getWindowBackgroundColor(theme?: ThemeSetting | string | null): string;
  readonly platformString: Platform;
  showQuickLogTimeWindow(request?: WindowRequest): void;
  showQuickAddTaskWindow(request?: WindowRequest): void;
  showNotepadWindow(request?: WindowRequest): void;
  applyDockMenu(shortcuts?: ShortcutSettings): void;
  primaryWindow(): BrowserWindow | null;
  /** False when no window can make the change. */
  switchAccount(accountUuid: string, accountName?: string): boolean;
  isPrimaryWindow(window: BrowserWindow | null): boolean;
  closingWindowShouldQuit(window: BrowserWindow): boolean;
  closeActionFor(window: BrowserWindow): CloseAction;
  /** Ends the app, if nobody minds; `prepare` runs only then. Answers whether it does. */
  requestUserQuit(prepare?: () => void): Promise<boolean>;
  noteHiddenWhileEditing(window: BrowserWindow): void;
  setWebsocketAuthState(state: unknown): void;
  readonly appMode: AppMode;
  readonly capabilities: Readonly<Capabilities>;
  readonly timeAssistantService: TimeAssistantService | null;
  readonly timeTrackingPipeline: TimeTrackingPipeline | null;
  readonly documentEditorService: DocumentEditorService | null;
  readonly documentEditorWindow: BrowserWindow | null;
  readonly uploadToast: DocumentEditorUploadToast | null;
  showDocumentEditorWindow(): void;
  registerDocumentEditorProtocol(options?: { force?: boolean }): Promise<boolean>;
  refreshDocumentEditorAccounts(): Promise<void>;
  readonly tabWindowManager: TabWindowManager | null;
  readonly timerAppWindowManager: TimerAppWindowManager | null;
  readonly trayHandler: TrayHandler | null;
  readonly settingsWindow: BrowserWindow | null;
  readonly timerStartBroker: TimerStartBroker;
  readonly timeSummaryRequest: TimeSummaryRequest;
  readonly powerProfileManager: PowerProfileManager | null;
  getUpdateChannel(): string;
  getUpdateState(): UpdateState;
  isManagedBuild(): boolean;
  readonly tabWindow: BrowserWindow | null;
  readonly timerAppWindow: BrowserWindow | null;
  readonly debugWindow: BrowserWindow | null;
  readonly websocketAuthState: unknown;
  /** What the windows carry now; the theme handler rewrites it. */
  currentWindowBackgroundColor: string;
  askWhereToSaveDownloads: boolean;
}
