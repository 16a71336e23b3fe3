import type { BadgeSource } from '@common/settings/records';

/** The account that the tabbed window opens on; empty for the first-run screen. */
export type InitialAccount =
  | { url: string; accountUuid: string; accountName: string; brandingColor: string | null }
  | Record<string, never>;

export interface BadgeDetail {
  source: BadgeSource;
}
