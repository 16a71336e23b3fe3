import { messageOf } from '@common/errors/message-of';
import type { GuessRule } from '@common/time-assistant/records/rules';
import { normaliseRule } from '@common/time-assistant/rules/rule';
import { isRecord } from '@common/values/is-record';
import type { StoreLog } from '../../raw-events/raw-event-store';

import { HeldDocument } from './held-document';
import { checkRules, takeUpRules } from './saved-rules';

/** The rules that people made to assign projects: every account's, in one file. */
export class GuessRulesStore {
  private readonly file: HeldDocument<{ rules: GuessRule[] }>;

  constructor(
    path: string,
    private readonly options: { log: StoreLog },
  ) {
    this.file = new HeldDocument(path, {
      read: ({ rules }) => ({ rules: readRules(rules) }),
      onUnreadable: (error) => {
        const message = 'Time Assistant rules unreadable; starting with none';
        options.log('WARN', message, { error: messageOf(error) });
      },
    });
  }

  /**
   * An account's rules, the first one counting most. Throws while the disk doesn't give the file:
   * a page that took this for "no rules" would save over all of them.
   */
  getRules(accountUuid: string | null): GuessRule[] {
    return accountUuid ? structuredClone(this.rulesOf(accountUuid)) : [];
  }

  /** Replaces an account's whole list. What it refuses, it refuses in a sentence for the person. */
  async saveRules(accountUuid: string, rules: unknown, now = Date.now()): Promise<GuessRule[]> {
    const checked = checkRules(rules, accountUuid);
    const others = this.rulesOfOthers(accountUuid);
    const saved = takeUpRules(checked, { former: this.rulesOf(accountUuid), others, now });
    await this.replace([...others, ...saved]);
    return this.getRules(accountUuid);
  }

  /** Rejects when the move may not last, so that it is repeated. */
  async moveAccount(from: string, to: string): Promise<void> {
    if (!from || !to || from === to) return;
    const moved = this.rulesOf(from).map((rule) => ({ ...rule, accountUuid: to }));
    if (moved.length > 0) await this.replace([...this.rulesOfOthers(from), ...moved]);
  }

  /** What fails here must not keep the rest of the account's data. */
  async deleteAccount(accountUuid: string): Promise<void> {
    try {
      if (this.rulesOf(accountUuid).length > 0) await this.replace(this.rulesOfOthers(accountUuid));
    } catch {
      // Told by the log; the next write leaves the rules out.
    }
  }

  /** Answers once every write begun so far has ended. */
  flush(): Promise<void> {
    return this.file.idle();
  }

  private rulesOf(accountUuid: string): GuessRule[] {
    return this.file.content.rules.filter((rule) => rule.accountUuid === accountUuid);
  }

  private rulesOfOthers(accountUuid: string): GuessRule[] {
    return this.file.content.rules.filter((rule) => rule.accountUuid !== accountUuid);
  }

  private async replace(rules: GuessRule[]): Promise<void> {
    this.file.content = { rules };
    try {
      await this.file.write();
    } catch (error) {
      const message = 'Could not save the Time Assistant rules';
      this.options.log('WARN', message, { error: messageOf(error) });
      throw error;
    }
  }
}

function readRules(stored: unknown): GuessRule[] {
  if (!Array.isArray(stored)) return [];
  return stored.flatMap((given: unknown) => {
    const rule = normaliseRule(given, isRecord(given) ? given.accountUuid : null);
    return rule?.id ? [rule] : [];
  });
}
