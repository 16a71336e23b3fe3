export type RawEventType =
  | 'app_change'
  | 'title_change'
  | 'heartbeat'
  | 'idle_start'
  | 'idle_end'
  | 'lock'
  | 'unlock'
  | 'sleep'
  | 'wake'
  | 'tracking_start'
  | 'tracking_stop';

/** One recorded event. */
export interface RawEvent {
  id: string;
  ts: number;
  eventType: RawEventType;
  appName: string;
  appId: string;
  windowTitle: string;
  /** Never stored: an address only decides the privacy test. Older events may hold one. */
  url: string | null;
  pid: number | null;
  processPath: string | null;
  accountUuid: string | null;
  date: string;
}

export interface AppInfo {
  /** A small image as a data URL. */
  icon: string | null;
  /** "#rrggbb". */
  dominantColor: string | null;
}

export interface RecentApp {
  appName: string;
  exeName: string | null;
  lastSeen: number;
}

export interface TimeAssistantStatus {
  isRunning: boolean;
  isPaused: boolean;
  pausedUntil?: number | null;
  currentApp: string | null;
  needsScreenRecordingPermission?: boolean;
}

export interface ScreenPermission {
  granted: boolean;
  prompted: boolean;
}
