import {
  blockFeatures,
  guessFromHistory,
  memoryEntryFor,
} from '@common/time-assistant/guesses/history-guess';
import { summariseSources } from '@common/time-assistant/guesses/guess-sources';
import { guessFromTabVisits } from '@common/time-assistant/guesses/tab-guess';
import { guessFromTaskReferences } from '@common/time-assistant/guesses/task-references';
import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { TabVisit } from '@common/time-assistant/records/guesses';
import type { GuessRule } from '@common/time-assistant/records/rules';
import { normaliseRule } from '@common/time-assistant/rules/rule';
import { guessFromRules } from '@common/time-assistant/rules/rule-guesses';
import { prepareRules } from '@common/time-assistant/rules/prepared-rules';
import { limitedPatternTest } from '@main/time-assistant/guess/pattern-limit';
import { median, type Figure } from './figures';

const BLOCKS = 100;
const SESSIONS = 20;
const RULES = 200;
const ROUNDS = 15;
const MINUTE = 60_000;
const MORNING = new Date(2026, 2, 5, 6).getTime();
const HOST = 'acme.lumivane.example';

const APPS = ['Code.exe', 'Google Chrome', 'Slack', 'EXCEL.EXE', 'Lumivane Desktop'];

/** People come back to most windows of a piece of work. */
function makeBlock(block: number): ActivitySession[] {
  return Array.from({ length: SESSIONS }, (_, index) => {
    const appName = APPS[(index >> 1) % APPS.length] ?? '';
    const startTime = MORNING + (block * SESSIONS + index) * MINUTE * 0.4;
    const duration = MINUTE * 0.4;
    const page = index % 3 === 0 ? 'Inbox' : `Client ${block} offer, page ${index >> 1}`;
    return {
      startTime,
      endTime: startTime + duration,
      duration,
      appName,
      appId: appName.toLowerCase().replace(' ', '-'),
      windowTitle: `${page} - Northwind Studio - ${appName}`,
      urlBucket: null,
    } as ActivitySession;
  });
}

/** One rule in ten is a regular expression, one in a hundred matches. */
function makeRule(index: number): GuessRule[] {
  const [matchType, pattern] =
    index % 10 === 0
      ? ['regex', `project-${index}\\b.*(invoice|offer)`]
      : [
          'containsAny',
          index % 100 === 1 ? `client ${index} ` : `customer ${index}\nproject ${index}`,
        ];
  const rule = normaliseRule(
    { id: `${index}`, matchType, pattern, target: { projectId: index + 1 } },
    'ada',
  );
  return rule ? [rule] : [];
}

/** Measured where it is built as it ships, see the bench. */
export function measureGuesses(): Figure[] {
  const rules = Array.from({ length: RULES }, (_, index) => makeRule(index)).flat();
  const now = MORNING + 14 * 60 * MINUTE;
  const visits = Array.from({ length: 200 }, (_, index): TabVisit => {
    const page = { accountUuid: 'ada', host: HOST, taskId: `${index}`, projectId: null };
    return { ts: MORNING + index * 4 * MINUTE, ...page, title: `Task ${index}` };
  });
  const earlier = Array.from({ length: 300 }, (_, index) => makeBlock(index));
  const memory = earlier.flatMap((sessions, index) => {
    const target = { projectId: index % 20 };
    const question = { accountUuid: 'ada', suggestionId: `${index}`, sessions, target, at: now };
    return memoryEntryFor(question) ?? [];
  });

  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // Made anew, as they are when a day is built.
    const blocks = Array.from({ length: BLOCKS }, (_, index) => makeBlock(index));
    const start = performance.now();
    const prepared = prepareRules(rules, 'ada', limitedPatternTest(rules, blocks.flat()));
    for (const sessions of blocks) {
      const suggestion = {
        startTime: sessions[0]?.startTime ?? 0,
        endTime: sessions.at(-1)?.endTime ?? 0,
      };
      const account = { accountUuid: 'ada', accountHosts: [HOST] };
      guessFromTabVisits({ suggestion, sessions, visits, ...account, now });
      guessFromTaskReferences({ sessions, accountHosts: [HOST] });
      guessFromRules({ sessions, rules: prepared, accountUuid: 'ada' });
      guessFromHistory({ features: blockFeatures(sessions), memory, accountUuid: 'ada', now });
      summariseSources(sessions);
    }
    times.push(performance.now() - start);
  }
  return [
    {
      name: 'guesses for 100 blocks against 200 rules',
      value: median(times),
      unit: 'ms',
      limit: 30,
    },
    { name: 'the first time', value: times[0] ?? NaN, unit: 'ms' },
  ];
}
