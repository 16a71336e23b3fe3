import { createContext, Script, type Context } from 'node:vm';

import type { GuessRule } from '@common/time-assistant/records/rules';
import { checkRegexSafety, mayTakeLong } from '@common/time-assistant/rules/regex-safety';
import {
  RULE_TIME_BUDGET_MS,
  RULES_TIME_BUDGET_MS,
} from '@common/time-assistant/rules/rule-budget';
import {
  sessionTexts,
  type PatternTest,
  type RuleSession,
} from '@common/time-assistant/rules/rule-matching';

interface Search {
  expression: RegExp;
  texts: readonly string[];
  /** How many of the texts were searched. */
  done: number;
  matches: Set<string>;
}

const SEARCH = new Script(`
  for (const search of searches) {
    const { expression, texts, matches } = search;
    for (; search.done < texts.length; search.done += 1) {
      if (expression.test(texts[search.done])) matches.add(texts[search.done]);
    }
  }
`);

/**
 * Tests people's own regular expressions on the texts of recorded sessions. Only a script in a
 * context of its own can be stopped in the middle of a search. Beginning one takes longer than most
 * searches, so one run goes through everything as soon as the first answer is needed.
 */
export function limitedPatternTest(
  rules: readonly GuessRule[],
  sessions: readonly RuleSession[],
): PatternTest {
  let searches: Map<string, Search> | null = null;
  return (pattern) => {
    let search: Search | undefined;
    return (text) => {
      searches ??= searchAll(rules, sessions);
      search ??= searches.get(pattern);
      if (!search) return null;
      if (search.matches.has(text)) return true;
      const isThrough = search.done === search.texts.length;
      return isThrough || search.texts.indexOf(text) < search.done ? false : null;
    };
  };
}

function searchAll(
  rules: readonly GuessRule[],
  sessions: readonly RuleSession[],
): Map<string, Search> {
  const texts = [...new Set(sessions.flatMap((session) => sessionTexts(session, 'any')))];
  const patterns = rules
    .filter(({ matchType, field }) => matchType === 'regex' && field !== 'calendar')
    .map(({ pattern }) => pattern)
    .filter((pattern) => checkRegexSafety(pattern).ok)
    // Those that can take long come last, so that they cost the others nothing.
    .sort((one, other) => Number(mayTakeLong(one)) - Number(mayTakeLong(other)));
  const searches = new Map(
    patterns.map((pattern) => {
      const expression = new RegExp(pattern, 'i');
      return [pattern, { expression, texts, done: 0, matches: new Set<string>() }];
    }),
  );
  runLimited([...searches.values()]);
  return searches;
}

/** Making one takes as long as searching a day. */
let context: Context | undefined;

/** A search that isn't through after having had the whole time to itself is given up. */
function runLimited(searches: readonly Search[]): void {
  context ??= createContext();
  const end = performance.now() + RULES_TIME_BUDGET_MS;
  let open = searches;
  while (open.length > 0 && performance.now() < end) {
    context.searches = open;
    try {
      SEARCH.runInContext(context, { timeout: RULE_TIME_BUDGET_MS });
    } catch {
      // Stopped, or too large an expression: the next run begins with the one that it was at.
    }
    const [first] = open;
    open = open.filter((search) => search !== first && search.done < search.texts.length);
  }
  context.searches = null;
}
