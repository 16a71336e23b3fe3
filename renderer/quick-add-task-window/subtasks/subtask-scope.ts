import type { AssigneeScope } from '@common/tasks/assignees-page';
import type { CustomFieldDef } from '@common/tasks/custom-fields';
import type { ServiceId } from '@common/service/ids';
import type { AccountClient } from '@shared/api/api-client';
import type { SendWhenReady } from '@shared/page/useSendWhenReady';

/** What a form wants to know of the questions that its subtasks ask the service by themselves. */
export type LookupOwner = Pick<SendWhenReady, 'waitFor' | 'fillIn'>;

/** For rows outside a form. */
export const NO_OWNER: LookupOwner = {
  waitFor: async (lookup) => void (await lookup.catch(() => {})),
  fillIn: (change) => change(),
};

/** What the subtasks of a form have in common: where they will stand, and what they can hold there. */
export interface SubtaskScope {
  /** Without it nobody and no tag can be chosen. */
  projectId: ServiceId | null;
  /** The people of the task list when one is chosen, else of the project. */
  assigneeItemType: AssigneeScope['itemType'];
  assigneeItemId: ServiceId;
  customFields: readonly CustomFieldDef[];
  /** The window has tried to create the task and found values that are missing or wrong. */
  showFieldErrors: boolean;
  canAttach: boolean;
  /** Of the account, for typed dates. */
  dateFormat: string;
  /** Stays with the current account; null without one. */
  clientFor: () => AccountClient | null;
  lookups?: LookupOwner;
  today: Date;
}
