/** What was chosen last to log time on. All windows share one local storage. */

const BILLABLE = 'billable';
const projectKey = (accountUuid: string): string => `${accountUuid}_LPID`;
const tasklistKey = (accountUuid: string): string => `${accountUuid}_LTID`;

export const wasBillable = (): boolean => localStorage.getItem(BILLABLE) === 'true';

export const keepBillable = (isBillable: boolean): void =>
  localStorage.setItem(BILLABLE, `${isBillable}`);

/** The id of the project that was last picked for the account; empty for none. */
export const lastProjectOf = (accountUuid: string): string =>
  localStorage.getItem(projectKey(accountUuid)) ?? '';

export const keepLastProject = (accountUuid: string, id: string): void =>
  localStorage.setItem(projectKey(accountUuid), id);

export const lastTasklistOf = (accountUuid: string): string =>
  localStorage.getItem(tasklistKey(accountUuid)) ?? '';

export const keepLastTasklist = (accountUuid: string, id: string): void =>
  localStorage.setItem(tasklistKey(accountUuid), id);
