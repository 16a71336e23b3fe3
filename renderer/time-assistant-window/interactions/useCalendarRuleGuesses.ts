import { messageOf } from '@common/errors/message-of';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import {
  guessFromCalendarRules,
  type RuleCalendarEntry,
} from '@common/time-assistant/rules/rule-guesses';
import {
  prepareCalendarRules,
  withFreshBudgets,
  type PreparedRules,
} from '@common/time-assistant/rules/prepared-rules';
import { createLatestOnly } from '@shared/page/latest-only';
import { useLogger } from '@shared/page/useLogger';
import { computed, shallowRef, watch } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import { useGuessRules } from '../rules/useGuessRules';
import { keepEqual } from '../store/keep-equal';
import { useDayAccount } from '../store/useDayAccount';

export interface CalendarRuleGuesses {
  /** The project that one of the person's rules names for a calendar event or time block. */
  ruleGuessFor(entry: Pick<CalendarEntry, 'id'>): ProjectGuess | null;
}

export function useCalendarRuleGuesses(
  entries: () => readonly CalendarEntry[],
): CalendarRuleGuesses {
  const account = useDayAccount();
  const { rulesVersion, loadRules } = useGuessRules();
  const logger = useLogger();
  const rules = shallowRef<PreparedRules | null>(null);
  const reads = createLatestOnly();

  async function read(accountUuid: string): Promise<void> {
    const isLatest = reads.start();
    try {
      const loaded = await loadRules(accountUuid);
      if (isLatest()) rules.value = prepareCalendarRules(loaded, accountUuid);
    } catch (error) {
      if (!isLatest()) return;
      if (rules.value?.accountUuid !== accountUuid) rules.value = null;
      const message = 'Reading the calendar rules failed; keeping the ones already read';
      void logger.warn('TimeAssistant', message, { error: messageOf(error) });
    }
  }

  watch(
    [() => account.value?.uuid, rulesVersion],
    ([accountUuid]) => accountUuid && void read(accountUuid),
    { immediate: true },
  );

  /** As long as rules would read the same, nothing is matched again. */
  const readable = computed<readonly ReadableEntry[]>((before = []) =>
    keepEqual(before, entries().map(readableEntry)),
  );
  const guesses = computed(() => {
    const found = new Map<string, ProjectGuess | null>();
    if (!rules.value || rules.value.entries.length === 0) return found;
    const { accountUuid } = rules.value;
    const prepared = withFreshBudgets(rules.value);
    for (const entry of readable.value) {
      if (found.has(entry.id)) continue;
      found.set(entry.id, guessFromCalendarRules({ entry, rules: prepared, accountUuid }));
    }
    return found;
  });

  return {
    ruleGuessFor({ id }) {
      const isOfAccount = rules.value && rules.value.accountUuid === account.value?.uuid;
      return (isOfAccount && guesses.value.get(id)) || null;
    },
  };
}

type ReadableEntry = RuleCalendarEntry & Pick<CalendarEntry, 'id'>;

function readableEntry(entry: CalendarEntry): ReadableEntry {
  const { id, title, description, startTime, endTime, isTimeBlock, timeBlock } = entry;
  const work = timeBlock && { taskName: timeBlock.taskName, projectName: timeBlock.projectName };
  return { id, title, description, startTime, endTime, isTimeBlock, timeBlock: work };
}
