/** What was chosen last to log time on. All windows share one local storage. */

const BILLABLE = 'billable';
const projectKey = (accountUuid: string): string => `${accountUuid}_LPID`;
const tasklistKey = (accountUuid: string): string => `${accountUuid}_LTID`;

export const wasBillable = (): boolean => localStorage.getItem(BILLABLE) === 'true';

export function keepBillable(isBillable: boolean): void {
  try {
    localStorage.setItem(BILLABLE, `${isBillable}`);
  } catch {
    // With a full storage the next form begins as this one did.
  }
}

/** The id of the project that was last picked for the account; empty for none. */
export const lastProjectOf = (accountUuid: string): string =>
  localStorage.getItem(projectKey(accountUuid)) ?? '';

export const keepLastProject = (accountUuid: string, id: string): void =>
  localStorage.setItem(projectKey(accountUuid), id);

export const lastTasklistOf = (accountUuid: string): string =>
  localStorage.getItem(tasklistKey(accountUuid)) ?? '';

export const keepLastTasklist = (accountUuid: string, id: string): void =>
  localStorage.setItem(tasklistKey(accountUuid), id);
