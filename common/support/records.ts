import type { AppSelection } from '../shell/records';

/** One file of a problem report. */
export interface ReportFile {
  /** Its name inside the ZIP. */
  path: string;
  label: string;
  description: string;
  items?: string[];
  content: string;
}

export interface ProblemReport {
  createdAt: string;
  files: ReportFile[];
  notIncluded: string[];
}

export interface ReportPreview {
  createdAt: string;
  notIncluded: string[];
  files: (Omit<ReportFile, 'items'> & { items: string[] | null; size: number })[];
}

export type ReportSaveResult =
  | { saved: true; fileName: string; withNote: boolean }
  | { saved: false; canceled: true }
  | { saved: false; error: string };

/** What the Send Feedback page shows of the app; any field may be missing. */
export interface FeedbackContext {
  version?: string;
  channel?: string;
  osName?: string;
  osVersion?: string;
  arch?: string;
  apps?: AppSelection;
  managed?: boolean;
  runtimeVersion?: string;
}

export type SurfaceEventName =
  'desktop_session_started' | 'desktop_timer_session_started' | 'desktop_time_assistant_opened';

/** A usage event on its way to the page that hosts the analytics agent. */
export interface PendoRelayPayload {
  eventName: SurfaceEventName;
  metadata: Record<string, string | number | boolean>;
  trigger: 'launch' | 'focus';
}
