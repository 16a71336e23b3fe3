import { createContext, Script } from 'node:vm';

import type { GuessRule } from '@common/time-assistant/records';
import { checkRegexSafety } from '@common/time-assistant/rules/regex-safety';
import {
  sessionTexts,
  type PatternTest,
  type RuleSession,
} from '@common/time-assistant/rules/rule-matching';

/** What one expression may take for all texts, and all of them together. */
const PATTERN_LIMIT_MS = 50;
const PATTERNS_LIMIT_MS = 200;

interface Search {
  expression: RegExp;
  texts: readonly string[];
  /** For the texts so far. */
  matches: boolean[];
}

const SEARCH = new Script(`
  for (const { expression, texts, matches } of searches) {
    while (matches.length < texts.length) matches.push(expression.test(texts[matches.length]));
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
  let answers: { places: Map<string, number>; searches: Map<string, Search> } | null = null;

  const search = (): NonNullable<typeof answers> => {
    const texts = [...new Set(sessions.flatMap((session) => sessionTexts(session).any))];
    const patterns = rules.flatMap(({ matchType, pattern, field }) =>
      matchType === 'regex' && field !== 'calendar' && checkRegexSafety(pattern).ok
        ? [pattern]
        : [],
    );
    const searches = new Map(
      patterns.map((pattern) => [
        pattern,
        { expression: new RegExp(pattern, 'i'), texts, matches: [] },
      ]),
    );
    runLimited([...searches.values()]);
    return { places: new Map(texts.map((text, place) => [text, place])), searches };
  };

  return (pattern, text) => {
    answers ??= search();
    const place = answers.places.get(text);
    const matches = answers.searches.get(pattern)?.matches ?? [];
    return place === undefined ? null : (matches[place] ?? null);
  };
}

/** A search that isn't through after having had the whole time to itself is given up. */
function runLimited(searches: readonly Search[]): void {
  const context = createContext({ searches });
  const end = performance.now() + PATTERNS_LIMIT_MS;
  let open = searches;
  while (open.length > 0 && performance.now() < end) {
    context.searches = open;
    try {
      SEARCH.runInContext(context, { timeout: PATTERN_LIMIT_MS });
    } catch {
      // Stopped, or too large an expression: the next run begins with the one that it was at.
    }
    const [first] = open;
    open = open.filter((one) => one !== first && one.matches.length < one.texts.length);
  }
}
