import type { ServiceId } from '../service/ids';

export type SiteRegion = 'EU' | 'US';

export interface Installation {
  id: ServiceId;
  /** The site's company name, else its host. */
  name: string;
  /** The site's address, always ending in "/". */
  url: string;
  /** The base of every API path. */
  apiEndPoint: string;
  region: SiteRegion;
  code: string;
}

export interface AccountUser {
  id: ServiceId;
  firstName: string;
  lastName: string;
  email: string;
  avatar: string;
}

/** What a sign-in learns from the site's profile. */
export interface AccountSite {
  installation: Installation;
  user: AccountUser;
  EU: boolean;
  /** A bearer token of older versions: read, never written. */
  access_token?: string;
}

export interface AccountLocalisation {
  dateFormat?: string;
  timeFormat?: string;
  timezoneJavaRefCode?: string;
}

export interface AccountBranding {
  logo?: string | null;
  theme?: { color?: string | null } | null;
}

export interface AccountPreferences {
  quickAddLastProjectId?: ServiceId | null;
  /** Task list id by project id. */
  quickAddTasklistByProject?: Record<string, ServiceId>;
  /** Older versions kept the site's colour here. */
  brandingColor?: string | null;
}

/** One person signed in to one site. `uuid` also names the account's cookie partition. */
export interface AccountRecord {
  _id: string;
  type?: 'account';
  uuid: string;
  /** "<installation id>_<user id>": the same person on the same site. */
  legacyUuid?: string;
  /** Older ids whose data still has to move to `uuid`. */
  uuidsToCarryFrom?: string[];
  account: AccountSite;
  extra?: AccountLocalisation;
  branding?: AccountBranding;
  preferences?: AccountPreferences;
}

/** An account before the data store gives it its `_id`. */
export type NewAccount = Omit<AccountRecord, '_id'>;

/** Fields of a stored account to set; the others stay. */
export type AccountEdit = Pick<AccountRecord, '_id'> & Partial<AccountRecord>;

export type AccountQuery = Partial<Pick<AccountRecord, '_id' | 'uuid' | 'legacyUuid'>>;

/** Announces that a page made another account the current one. */
export interface AccountChange {
  url: string;
  accountUuid: string;
  accountName: string;
  brandingColor: string | null;
}

/** A finished sign-in, for the page that stores the account. */
export interface AccountSessionReady {
  accountUuid: string;
  account: AccountSite;
}

export interface AccountDeletion {
  deletedAccountUuid: string;
  remainingAccountUuid: string | null;
}

/** An account as menus and avatars show it. */
export interface AccountMenuEntry {
  uuid: string;
  name: string;
  url: string;
  userName: string;
  email: string;
  avatar: string | null;
  color: string | null;
}
