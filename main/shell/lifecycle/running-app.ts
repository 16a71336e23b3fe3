import type { AppMode, Capabilities } from '@common/shell/records';
import type { UpdateInfo } from '@common/updates/records';
import { sessionManager, type SessionManager } from '@main/accounts/session-manager';
import { createDataManager } from '@main/data/create-data-manager';
import type { DataManager } from '@main/data/data-manager';
import { createTabStateManager } from '@main/tabs/saved/create-tab-state-manager';
import { capabilitiesFor, DEFAULT_APP_MODE } from '../app-mode/app-mode';
import { logger, type Logger } from '@main/shared/logger';
import type { TrayHandler } from '../menus/tray';
import type { DocumentEditorService } from '@main/document-editor/service/document-editor-service';
import type { DocumentEditorWindowManager } from '@main/document-editor/window/document-editor-window-manager';
import type { PowerProfileManager } from '@main/tabs/lifecycle/power-profile-manager';
import type { TabStateManager } from '@main/tabs/saved/tab-state-manager';
import type { TabWindowManager } from '@main/tabs/tab-window-manager';
import type { TimeTrackingPipeline } from '@main/time-assistant/pipeline/time-tracking-pipeline';
import type { TimeAssistantService } from '@main/time-assistant/time-assistant-service';
import type { TimerAppWindowManager } from '@main/timer/timer-app-window-manager';
import type { DocumentEditorUploadToast } from '@main/document-editor/toast/upload-toast';

declare global {
  // eslint-disable-next-line @typescript-eslint/no-namespace -- Electron declares its types so
  namespace Electron {
    interface App {
      /** A quit is under way: windows that hide instead of closing let themselves be closed. */
      mustQuit?: boolean;
    }
  }
}

/**
 * The app as it runs now. Start-up fills in what is null here, in its order; whoever acts later
 * reads the fields then and keeps no copy.
 */
export interface RunningApp {
  readonly logger: Logger;
  readonly dataManager: DataManager;
  readonly sessionManager: SessionManager;
  readonly tabStateManager: TabStateManager;

  appMode: AppMode;
  capabilities: Readonly<Capabilities>;
  /** Of windows that open without a theme of their own; null until the settings are read. */
  defaultBackgroundColor: string | null;
  /** What the page with the live-update socket last said of its sign-in. */
  websocketAuthState: unknown;
  offeredUpdate: UpdateInfo | null;

  powerProfileManager: PowerProfileManager | null;
  timeAssistantService: TimeAssistantService | null;
  timeTrackingPipeline: TimeTrackingPipeline | null;
  tabWindowManager: TabWindowManager | null;
  timerAppWindowManager: TimerAppWindowManager | null;
  documentEditorWindowManager: DocumentEditorWindowManager | null;
  uploadToast: DocumentEditorUploadToast | null;
  documentEditorService: DocumentEditorService | null;
  trayHandler: TrayHandler | null;
}

export function createRunningApp(): RunningApp {
  const dataManager = createDataManager();
  sessionManager.readAccountsWith((uuid) => dataManager.getAccount({ uuid }));
  return {
    logger,
    dataManager,
    sessionManager,
    tabStateManager: createTabStateManager(),
    appMode: DEFAULT_APP_MODE,
    capabilities: capabilitiesFor(DEFAULT_APP_MODE),
    defaultBackgroundColor: null,
    websocketAuthState: undefined,
    offeredUpdate: null,
    powerProfileManager: null,
    timeAssistantService: null,
    timeTrackingPipeline: null,
    tabWindowManager: null,
    timerAppWindowManager: null,
    documentEditorWindowManager: null,
    uploadToast: null,
    documentEditorService: null,
    trayHandler: null,
  };
}
