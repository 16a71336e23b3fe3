import { withoutMisfits } from '@common/settings/page-settings';
import type { SettingsFields, SettingsPatch, SettingsRecord } from '@common/settings/records';
import type { TimerListColumn } from '@common/settings/records';

import { Collection } from './collection';
import { changed } from './documents/change';
import type { DocumentDatabase } from './documents/document-database';
import { SerialQueue } from '@main/shared/queues/serial-queue';

type StoredColumn = Pick<TimerListColumn, 'name' | 'text' | 'visible'>;

/** The document's id is also taken from `id`, which some pages send. */
export type StoredSettingsPatch = SettingsPatch & { _id?: string; id?: string };

/** The one settings document. */
export class Settings {
  private readonly documents: Collection<SettingsRecord>;
  /** Two windows that start together must not make two documents. */
  private readonly creation = new SerialQueue();

  constructor(database: DocumentDatabase) {
    this.documents = new Collection(database, 'settings');
  }

  async load(): Promise<SettingsRecord | null> {
    const stored = await this.documents.findFirst();
    return stored && withoutMisfits(stored);
  }

  /** Answers the stored document when there is one already. */
  create(fields: Partial<SettingsFields> = {}): Promise<SettingsRecord> {
    return this.creation.run(async () => (await this.load()) ?? (await this.insert(fields)));
  }

  async save(patch: StoredSettingsPatch | null | undefined): Promise<SettingsRecord | null> {
    if (!patch) throw new Error('No settings provided');
    const { id, _id, ...fields } = patch;
    const target = id || _id;
    if (!target) return this.saveWithoutId(fields);
    // What is saved while the app starts doesn't wait for the rest of the database.
    const change = { $set: fields };
    const isSaved = await this.documents.updateAhead(target, change);
    if (!isSaved) await this.documents.update({ _id: target }, change);
    return this.load();
  }

  /** Without waiting for the rest of the database; false when that can't be done. */
  async saveAhead(patch: SettingsPatch): Promise<boolean> {
    const stored = await this.load();
    return stored !== null && this.documents.updateAhead(stored._id, { $set: patch });
  }

  async moveAccount(from: string, to: string): Promise<void> {
    await this.documents.update(
      { lastSelectedAccountUuid: from },
      { $set: { lastSelectedAccountUuid: to } },
    );
  }

  private saveWithoutId(fields: SettingsPatch): Promise<SettingsRecord | null> {
    return this.creation.run(async () => {
      const stored = await this.load();
      if (!stored) return this.insert(fields);
      await this.documents.update({ _id: stored._id }, { $set: fields });
      return this.load();
    });
  }

  private insert(fields: SettingsPatch): Promise<SettingsRecord> {
    return this.documents.insert(changed({ columns: initColumnConfig() }, { $set: fields }));
  }
}

export function initColumnConfig(): StoredColumn[] {
  return [
    { name: 'name', text: 'Timer', visible: true },
    { name: 'project', text: 'Project', visible: true },
    { name: 'tasklist', text: 'Task list', visible: true },
    { name: 'task', text: 'Task', visible: true },
    { name: 'company', text: 'Company', visible: true },
    { name: 'estimate', text: 'Estimate', visible: false },
    { name: 'startTime', text: 'Start', visible: false },
    { name: 'time', text: 'Time', visible: true },
  ];
}
