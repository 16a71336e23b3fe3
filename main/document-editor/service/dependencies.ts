import type { DocumentEditorState } from '@common/document-editor/records';
import type { Logger } from '@main/shared/logger';
import type { ShowAppPromptOptions } from '@main/shared/prompt';
import type { BrowserWindow } from 'electron';

/** What the app gives the document editor when it creates it. */
export interface EditorDependencies {
  logger: Pick<Logger, 'log'>;
  /** The window over which questions are shown. */
  getDialogParent?(): BrowserWindow | null;
  /** Shows the Document Editor window, by itself or because somebody wants to see it. */
  showWindow(options?: { unasked?: boolean }): void;
  /** Offers a sign-in when no account can open a link; the host is null when the link names none. */
  onNeedsAccount(host: string | null): void;
  /** Hands a snapshot to everybody who shows it. */
  broadcast(state: DocumentEditorState): void;
  /** Whether the upload toast will announce the upload of this file. */
  isUploadOnToast?(entryId: string): boolean;
  /** The app's own message box; answers the index of the pressed button. */
  prompt(options: ShowAppPromptOptions): Promise<number>;
}
