import type { GuessRulesStore } from './guess/guess-rules-store';
import type { ProjectGuessStore } from './guess/project-guess-store';

import type { Accounts } from '../accounts';
import type { DayStamps } from '../day-stamps';
import type { DocumentDatabase } from '../documents/document-database';
import type { Settings } from '../settings';
import type { Timers } from '../timers';
import { idsOf } from './day-deletion';
import type { ManualBlocks } from './manual-blocks';
import { ACCOUNT_TYPES, ACTIVITY_TYPES } from './owner';

interface SharedParts {
  database: DocumentDatabase;
  projectGuess: ProjectGuessStore;
  guessRules: GuessRulesStore;
  stamps: DayStamps;
}

/**
 * Gives everything stored under one account id to another. Each step finds nothing left to do when
 * it runs again, so that a move cut short is simply repeated.
 */
export async function moveAccountData(
  parts: SharedParts & { timers: Timers; settings: Settings; manualBlocks: ManualBlocks },
  from: string,
  to: string,
): Promise<void> {
  await parts.timers.moveAccount(from, to);
  parts.projectGuess.moveAccount(from, to);
  await parts.guessRules.moveAccount(from, to);
  try {
    await parts.manualBlocks.mergeAccount(from, to);
    await parts.database.update(
      { accountUuid: from, type: { $nin: ACTIVITY_TYPES } },
      { $set: { accountUuid: to } },
    );
  } finally {
    parts.stamps.noteChangeOfAllDays();
  }
  await parts.settings.moveAccount(from, to);
}

export async function deleteAccountData(
  { database, accounts, projectGuess, guessRules, stamps }: SharedParts & { accounts: Accounts },
  accountUuid: string,
): Promise<number> {
  if (!accountUuid) return 0;
  const stored = await accounts.find();
  if (stored.some((account) => idsOf(account).includes(accountUuid))) return 0;
  projectGuess.deleteAccount(accountUuid);
  await guessRules.deleteAccount(accountUuid);
  try {
    return await database.remove({ accountUuid, type: { $in: ACCOUNT_TYPES } });
  } finally {
    stamps.noteChangeOfAllDays();
  }
}
