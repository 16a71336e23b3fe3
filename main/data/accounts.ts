import type { AccountEdit, AccountRecord, AccountSite, NewAccount } from '@common/accounts/records';

import { byId, Collection } from './collection';
import type { DocumentDatabase } from './documents/document-database';
import type { Query } from './documents/query';

export class Accounts {
  private readonly documents: Collection<AccountRecord>;

  constructor(database: DocumentDatabase) {
    this.documents = new Collection(database, 'account');
  }

  async find(query?: Query): Promise<AccountRecord[]> {
    return (await this.documents.find(query)).map(whole).sort(byId);
  }

  async findFirst(query: Query): Promise<AccountRecord | null> {
    return (await this.find(query))[0] ?? null;
  }

  async add(account: NewAccount): Promise<AccountRecord> {
    return whole(await this.documents.insert({ ...account }));
  }

  async edit({ _id, ...fields }: AccountEdit): Promise<AccountRecord | null> {
    await this.documents.update({ _id }, { $set: fields });
    return this.findFirst({ _id });
  }

  async clearIdsToCarry(_id: string): Promise<void> {
    await this.documents.update({ _id }, { $unset: { uuidsToCarryFrom: true } });
  }
}

const NO_SITE: AccountSite = {
  installation: { id: '', name: '', url: '', apiEndPoint: '', region: 'US', code: '' },
  user: { id: '', firstName: '', lastName: '', email: '', avatar: '' },
  EU: false,
};

/** Records of older versions can lack parts. One of them must not keep the app from starting. */
function whole(record: Omit<AccountRecord, 'account'> & { account?: Partial<AccountSite> }) {
  const { account } = record;
  return {
    ...record,
    account: {
      ...NO_SITE,
      ...account,
      installation: { ...NO_SITE.installation, ...account?.installation },
      user: { ...NO_SITE.user, ...account?.user },
    },
  };
}
