export type AppMode = 'both' | 'desktop' | 'timer' | 'doceditor';

/** What the app mode allows in this run. */
export interface Capabilities {
  tabs: boolean;
  timerWindow: boolean;
  timerIsPrimary: boolean;
  timeAssistant: boolean;
  trayTimerControls: boolean;
  tabEviction: boolean;
  dockBadge: boolean;
  documentEditorIsPrimary: boolean;
  documentEditor: boolean;
}

/** Which of the app's parts run: the site app, the Timer, the Document Editor. */
export interface AppSelection {
  lumivane: boolean;
  timer: boolean;
  documentEditor: boolean;
}

export type Platform = 'darwin' | 'win32' | 'linux';

export interface PlatformInfo {
  platform: Platform;
  isMac: boolean;
  isWindows: boolean;
  isLinux: boolean;
}

export interface AppFlags {
  platform: Platform;
  isDev: boolean;
  version: string;
  /** The update channel: "latest" for a release. */
  channel: string;
  simulateFirstRun: boolean;
  appMode: AppMode;
  /** The mode of the next launch. */
  storedAppMode: AppMode;
  apps: AppSelection;
  storedApps: AppSelection;
  capabilities: Capabilities;
}

export interface PowerProfile {
  name: 'ac' | 'battery';
  /** Milliseconds between idle checks while the window is visible, and while it is hidden. */
  idleCheckVisible: number;
  idleCheckHidden: number;
  backgroundThrottling: boolean;
}

/** What a page learns of an operation that may fail; `error` is a sentence for the user. */
export type Outcome<T = unknown> = ({ success: true } & T) | { success: false; error: string };

/** What outlives an end of the app: the writing of small windows, and time on its way to the service. */
export type DraftName =
  'quickAddTask' | 'quickLogTime' | 'logTime' | 'sendFeedback' | 'sentTimeLogs';

export type RelaunchResult =
  | { relaunched: true }
  /** "kept-open": the person was asked about what would be lost. */
  | { relaunched: false; reason: 'update-downloading' | 'kept-open' };
