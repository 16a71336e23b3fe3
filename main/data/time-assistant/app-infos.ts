import type { AppInfo } from '@common/time-assistant/records/capture';

import { byId, Collection } from '../collection';
import type { DocumentDatabase } from '../documents/document-database';

export type StoredAppInfo = AppInfo & { appName: string };

/** Icon and colour of each app that was recorded. */
export class AppInfos {
  private readonly documents: Collection<StoredAppInfo>;

  constructor(database: DocumentDatabase) {
    this.documents = new Collection(database, 'timeAssistantAppInfo');
  }

  async all(): Promise<StoredAppInfo[]> {
    return (await this.documents.find()).sort(byId);
  }

  upsert(appName: string, info: Partial<AppInfo>): Promise<void> {
    return this.documents.upsert({ appName }, { ...info });
  }
}
