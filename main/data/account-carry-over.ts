import type { AccountEdit, AccountRecord } from '@common/accounts/records';
import { messageOf } from '@common/errors/message-of';
import type { Logger } from '@main/shared/logger';

import { isValidAccountId, noteReplacedAccountId } from '@main/shared/account-ids';
import type { DataManager } from './data-manager';

interface CarryOverContext {
  dataManager: DataManager;
  tabStateManager: { moveAccountEntry(from: string, to: string): void };
  moveAccountNotes: (from: string, to: string) => void | Promise<void>;
  logger: Pick<Logger, 'log'>;
  timeAssistantService?: {
    readonly accountUuid: string | null;
    setAccountUuid(accountUuid: string): void;
  } | null;
}

const COMPONENT = 'AccountIdChange';

/**
 * Stores an account and, when it got a new id, moves its data along. The old id stays listed in the
 * account until all of it has moved, so that a move cut short is finished at the next start.
 */
export async function editAccountCarryingData(
  edit: AccountEdit,
  context: CarryOverContext,
): Promise<AccountRecord | null> {
  const { dataManager, logger } = context;
  const newId = edit.uuid;
  const stored = edit._id && newId ? await dataManager.getAccount({ _id: edit._id }) : null;
  if (!newId || !stored?.uuid || stored.uuid === newId) return dataManager.editAccount(edit);

  const heldByAnother = (await dataManager.getAccounts({ uuid: newId })).length > 0;
  if (heldByAnother || !isValidAccountId(stored.uuid) || !isValidAccountId(newId)) {
    logger.log('WARN', COMPONENT, "Account id changed, but its data can't follow", {
      from: stored.uuid,
      to: newId,
      heldByAnother,
    });
    return dataManager.editAccount(edit);
  }

  const uuidsToCarryFrom = [...(stored.uuidsToCarryFrom ?? []), stored.uuid];
  const account = await dataManager.editAccount({ ...edit, uuidsToCarryFrom });
  if (account) await carryData(account, context);
  return dataManager.getAccount({ _id: edit._id });
}

/** Finishes what earlier runs left unfinished. */
export async function resumeAccountIdChanges(
  accounts: readonly AccountRecord[],
  context: CarryOverContext,
): Promise<void> {
  for (const account of accounts) {
    if (Array.isArray(account.uuidsToCarryFrom)) await carryData(account, context);
  }
}

async function carryData(account: AccountRecord, context: CarryOverContext): Promise<void> {
  const { dataManager, logger } = context;
  const targetId = account.uuid;
  const listed = account.uuidsToCarryFrom ?? [];
  const sourceIds = isValidAccountId(targetId)
    ? listed.filter((id) => id !== targetId && isValidAccountId(id))
    : [];
  if (sourceIds.length < listed.length) {
    const dropped = { targetId, from: listed };
    logger.log('WARN', COMPONENT, 'Not carrying data for an invalid account id', dropped);
  }

  let isComplete = true;
  for (const sourceId of sourceIds) {
    if (!(await carryFrom(sourceId, targetId, context))) isComplete = false;
  }
  if (!isComplete) return;
  try {
    await dataManager.clearAccountIdsToCarry(account._id);
    logger.log('INFO', COMPONENT, 'Carried account data to its new id', { sourceIds, targetId });
  } catch (error) {
    const failure = { targetId, error: messageOf(error) };
    logger.log('ERROR', COMPONENT, 'Could not mark account data as carried', failure);
  }
}

/** Tries every step, also after one failed, and answers whether all of them succeeded. */
async function carryFrom(
  sourceId: string,
  targetId: string,
  context: CarryOverContext,
): Promise<boolean> {
  const { dataManager, logger, tabStateManager, timeAssistantService } = context;
  noteReplacedAccountId(sourceId, targetId);
  if (timeAssistantService?.accountUuid === sourceId) timeAssistantService.setAccountUuid(targetId);

  const steps: Record<string, () => void | Promise<void>> = {
    tabs: () => tabStateManager.moveAccountEntry(sourceId, targetId),
    notes: () => context.moveAccountNotes(sourceId, targetId),
    database: () => dataManager.moveAccountData(sourceId, targetId),
  };
  let isComplete = true;
  for (const [stepName, step] of Object.entries(steps)) {
    try {
      await step();
    } catch (error) {
      isComplete = false;
      const failure = { sourceId, targetId, stepName, error: messageOf(error) };
      const message = 'Could not carry account data, will retry at next launch';
      logger.log('ERROR', COMPONENT, message, failure);
    }
  }
  return isComplete;
}
