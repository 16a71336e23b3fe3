/** The types that belong to one account and go with its Time Assistant data. */
export const ACCOUNT_TYPES: readonly string[] = [
  'suggestedLogState',
  'calendarEventState',
  'manualBlockBoundaries',
  'manualBlockMerges',
  'approvedLog',
];

/** Activity of older versions in the database: it never changes hands. */
export const ACTIVITY_TYPES: readonly string[] = ['rawEvent', 'timeAssistantActivity'];

/** The account id as keys hold it: no account is null. */
export function ownerOf(accountUuid: string | null | undefined): string | null {
  return accountUuid || null;
}
