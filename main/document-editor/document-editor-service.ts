import type { DocumentEditorSettings } from '@common/document-editor/records';
import { documentEditorSettingsOf } from '@common/settings/document-editor';
import type { SettingsRecord } from '@common/settings/records';
import { showAppPrompt } from '@main/shared/prompt';
import type { DocumentEditorServiceFace } from '@main/shell/services';

/** Keeps the document editor's settings. It opens no files, and says so when a link asks for one. */
export class DocumentEditorService implements DocumentEditorServiceFace {
  readonly entries = new Map<string, { status: string }>();
  settings: DocumentEditorSettings = documentEditorSettingsOf(null);

  start({ settings }: { settings: SettingsRecord | null }): Promise<void> {
    this.settings = documentEditorSettingsOf(settings);
    return Promise.resolve();
  }

  stop(): Promise<void> {
    return Promise.resolve();
  }

  quitSummary() {
    return { notUploaded: [], openInApp: [] };
  }

  hasWaitingUploads(): boolean {
    return false;
  }

  async openLink(_url: string, { webContentsId }: { webContentsId?: number } = {}): Promise<void> {
    await showAppPrompt({
      icon: 'document',
      title: "This version can't edit files",
      body: 'Download the file on Lumivane to work on it, then upload it there as a new version.',
      buttons: [{ label: 'OK', kind: 'primary' }],
      askedBy: webContentsId,
    });
  }

  upload(): Promise<void> {
    return Promise.resolve();
  }

  recheckAll(): void {}

  setAccounts(): void {}

  updateSettings(settings: SettingsRecord): void {
    this.settings = documentEditorSettingsOf(settings);
  }

  notifyStateChanged(): void {}
}
