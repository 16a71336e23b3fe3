import type { AccountEdit, AccountRecord, NewAccount } from '@common/accounts/records';

import { byId, Collection } from './collection';
import type { DocumentDatabase } from './documents/document-database';
import type { Query } from './documents/query';

export class Accounts {
  private readonly documents: Collection<AccountRecord>;

  constructor(database: DocumentDatabase) {
    this.documents = new Collection(database, 'account');
  }

  async find(query?: Query): Promise<AccountRecord[]> {
    return (await this.documents.find(query)).sort(byId);
  }

  async findFirst(query: Query): Promise<AccountRecord | null> {
    return (await this.find(query))[0] ?? null;
  }

  add(account: NewAccount): Promise<AccountRecord> {
    return this.documents.insert({ ...account });
  }

  async edit({ _id, ...fields }: AccountEdit): Promise<AccountRecord | null> {
    await this.documents.update({ _id }, { $set: fields });
    return this.documents.findFirst({ _id });
  }

  async clearIdsToCarry(_id: string): Promise<void> {
    await this.documents.update({ _id }, { $unset: { uuidsToCarryFrom: true } });
  }
}
