/**
 * What the shell needs of the parts that don't work yet. Everything else is known by its own class;
 * these leave this file when theirs stands.
 */
import type { AccountRecord } from '@common/accounts/records';
import type { SettingsRecord } from '@common/settings/records';

export interface DocumentEditorServiceFace {
  readonly entries: ReadonlyMap<string, { status: string }>;
  readonly settings: { notifications: boolean };
  start(options: { accounts: AccountRecord[]; settings: SettingsRecord | null }): Promise<void>;
  stop(): Promise<void>;
  quitSummary(): { notUploaded: { name: string; reason: string }[]; openInApp: { name: string }[] };
  hasWaitingUploads(): boolean;
  openLink(url: string, context: { origin?: string; webContentsId?: number }): Promise<void>;
  upload(id: string): Promise<unknown>;
  recheckAll(): void;
  setAccounts(accounts: AccountRecord[]): void;
  updateSettings(settings: SettingsRecord): void;
  notifyStateChanged(): void;
}
