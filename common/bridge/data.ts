import type { AccountEdit, AccountQuery, AccountRecord, NewAccount } from '../accounts/records';
import type { BackupApplyResult, BackupCreateResult, BackupInspectResult } from '../backup/records';
import type { SettingsFields, SettingsRecord, SettingsSave } from '../settings/records';
import type { TimerEdit, TimerQuery, TimerRecord } from '../timers/records';
import { request, typed } from './operation';

/** The local data store. A failure of the store fails the request. */
export const data = {
  dbGetAccounts: request('db-get-accounts', typed<(query?: AccountQuery) => AccountRecord[]>()),
  dbAddAccount: request('db-add-account', typed<(account: NewAccount) => AccountRecord>()),
  dbEditAccount: request('db-edit-account', typed<(account: AccountEdit) => AccountRecord>()),
  /** The number of documents removed. */
  dbDeleteById: request('db-delete-by-id', typed<(id: string) => number>()),

  dbLoadTimers: request('db-load-timers', typed<(query?: TimerQuery) => TimerRecord[]>()),
  dbAddTimer: request('db-add-timer', typed<(timer: TimerRecord) => TimerRecord>()),
  /** The number of timers changed. */
  dbEditTimer: request('db-edit-timer', typed<(timer: TimerEdit) => number>()),
  /** Answered after the last write. */
  dbSaveTimers: request('db-save-timers', typed<(timers?: TimerRecord[]) => void>()),

  dbGetSettings: request('db-load-settings', typed<() => SettingsRecord | null>()),
  dbCreateSettings: request(
    'db-create-settings',
    typed<(settings: Partial<SettingsFields>) => SettingsRecord>(),
  ),
  dbSaveSettings: request('db-save-settings', typed<(patch: SettingsSave) => SettingsRecord>()),

  backupCreate: request(
    'backup-create',
    typed<(options?: { encrypt?: boolean }) => BackupCreateResult>(),
  ),
  backupInspect: request('backup-inspect', typed<() => BackupInspectResult>()),
  backupApply: request(
    'backup-apply',
    typed<(backup: { filePath: string }) => BackupApplyResult>(),
  ),
};
