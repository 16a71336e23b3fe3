import type { AccountRecord } from '@common/accounts/records';

/** One account and one file: what a link comes down to. */
export interface OpenFileRequest {
  account: AccountRecord;
  fileId: string;
  /** Null for the newest. */
  version: number | null;
  /** The person surely clicked "Edit File" on this file, so nothing is asked. */
  intentProven: boolean;
  /** Take the file's lock when nobody has it. */
  lockIfUnlocked?: boolean;
  /** Download even over a copy with changes: the person chose the service's version. */
  replaceLocal?: boolean;
  /** When the link came that asked for it. */
  arrivedAt?: number;
  /** The page whose link it was. */
  askedBy?: number;
  /** Tells the person, who has clicked and can't see yet what comes of it. */
  showSearch?: (isUnderWay: boolean) => void;
}
