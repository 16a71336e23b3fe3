/** Where a link was clicked: outside the app, or in a tab of an account. */
export interface LinkContext {
  origin: 'external' | 'tab';
  /** The tab's account. */
  accountUuid?: string | null;
  /** The tab's page, or the one that opened the pop-up with the link. */
  webContentsId?: number;
}
