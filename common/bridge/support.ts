import type {
  FeedbackContext,
  PendoRelayPayload,
  ReportPreview,
  ReportSaveResult,
} from '../support/records';
import type {
  ReleaseNotes,
  UpdateCancelResult,
  UpdateCheckResult,
  UpdateDownloadResult,
  UpdateInfo,
  UpdateProgress,
} from '../updates/records';
import { event, message, request, typed } from './operation';

/** Usage events, problem reports, feedback and updates. */
export const support = {
  /** Whether the calling page hosts the analytics agent. */
  pendoIsHost: request('pendo-is-host', typed<() => boolean>()),
  pendoHostReady: message('pendo-host-ready'),
  pendoRelay: message('pendo-relay', typed<(event: PendoRelayPayload) => void>()),
  onPendoRelay: event('pendo-relay-event', typed<PendoRelayPayload>()),

  reportProblemPreview: request('report-problem-preview', typed<() => ReportPreview>()),
  reportProblemSave: request(
    'report-problem-save',
    typed<(report: { note: string }) => ReportSaveResult>(),
    ([note]: [note: string]) => [{ note }],
  ),
  reportProblemReveal: message('report-problem-reveal'),
  feedbackGetContext: request('feedback-get-context', typed<() => FeedbackContext>()),

  isUpdatesManaged: request('updater-is-managed', typed<() => boolean>()),
  getUpdateChannel: request('updater-get-channel', typed<() => string>()),
  checkForUpdates: request('updater-check', typed<() => UpdateCheckResult>()),
  downloadUpdate: request('updater-download', typed<() => UpdateDownloadResult>()),
  cancelUpdateDownload: request('updater-cancel-download', typed<() => UpdateCancelResult>()),
  /** Answers whether the app restarts now; else the update installs when somebody quits. */
  installUpdate: request('updater-install', typed<() => boolean>()),
  dismissUpdate: message('updater-dismiss', typed<(version: string) => void>()),
  onUpdateAvailable: event('update-available', typed<UpdateInfo>()),
  onUpdateDownloadProgress: event('update-download-progress', typed<UpdateProgress>()),
  onUpdateDownloaded: event(
    'update-downloaded',
    typed<{ version: string; releaseNotes?: ReleaseNotes }>(),
  ),
  onUpdateError: event('update-error', typed<{ message: string }>()),
  onUpdateNotAvailable: event('update-not-available', typed<{ version: string }>()),
  onUpdateDownloadCancelled: event('update-download-cancelled', typed<{ version: string }>()),
};
