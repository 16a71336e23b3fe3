import { RULE_LIMITS } from './rule';

type SafetyCheck = { ok: true } | { ok: false; error: string };

const BACKREFERENCE = "Backreferences (like \\1) aren't supported in rules.";
const REPEATED_GROUP =
  'A repeated group that itself repeats or has alternatives, like (a+)+ or (a|b)*, can take too long to run. Simplify it, or use "contains".';

/** Refuses regular expressions that can take very long. A few such pass all the same. */
export function checkRegexSafety(pattern: string): SafetyCheck {
  const { patternLength, unboundedQuantifiers } = RULE_LIMITS;
  if (pattern.length > patternLength) return refused(`Keep it under ${patternLength} characters.`);
  if (!compiles(pattern)) return refused("That isn't a valid regular expression.");
  const { problem, unbounded } = scan(pattern);
  if (problem) return refused(problem);
  return unbounded > unboundedQuantifiers
    ? refused(`Use at most ${unboundedQuantifiers} of *, + or {n,} in one rule.`)
    : { ok: true };
}

const refused = (error: string): SafetyCheck => ({ ok: false, error });

function compiles(pattern: string): boolean {
  try {
    new RegExp(pattern, 'i');
    return true;
  } catch {
    return false;
  }
}

/** Some tenths of a second for one text, where nothing can stop the search. */
const MOST_WAYS = 100_000;

/** Whether an expression that passed the check can still hold up its process noticeably. */
export const mayTakeLong = (pattern: string): boolean => scan(pattern).ways > MOST_WAYS;

const REFERENCE = /(?<reference>\\(?:[1-9]|k<))/;
const ESCAPE_OR_CLASS = /\\[^]|\[(?:\\[^]|[^\]\\])*\]/;
const GROUP = /(?<open>\((?:\?(?:[:=!]|<[=!]|<[^>]+>))?)|(?<close>\))|(?<bar>\|)/;
const QUANTIFIER = /(?:(?<many>[*+])|(?<optional>\?)|\{(?<least>\d+)(?<comma>,)?(?<most>\d*)\})\??/;

/** One character, class or part of a group, with the quantifier behind it. */
const PIECE = new RegExp(
  `(?:${REFERENCE.source}|${ESCAPE_OR_CLASS.source}|${GROUP.source}|[^])(?:${QUANTIFIER.source})?`,
  'g',
);

interface Group {
  repeats: boolean;
  alternates: boolean;
  /** In how many ways the alternative being read, and those before it, can be tried on a text. */
  ways: number;
  earlierWays: number;
}

const newGroup = (): Group => ({ repeats: false, alternates: false, ways: 1, earlierWays: 0 });

interface Scan {
  problem?: string;
  unbounded: number;
  ways: number;
}

/** Reads an expression that compiles. */
function scan(pattern: string): Scan {
  let group = newGroup();
  let unbounded = 0;
  const around: Group[] = [];
  const result = (problem?: string): Scan => ({
    problem,
    unbounded,
    ways: group.earlierWays + group.ways,
  });

  for (const { groups: piece = {} } of pattern.matchAll(PIECE)) {
    if (piece.reference) return result(BACKREFERENCE);
    const times = repetitions(piece);
    if (times.most === Infinity) unbounded += 1;

    if (piece.open) {
      around.push(group);
      group = newGroup();
    } else if (piece.bar) {
      group.alternates = true;
      group.earlierWays += group.ways;
      group.ways = 1;
    } else {
      let ways = 1;
      if (piece.close) {
        const closed = group;
        if (times.most > 1 && (closed.repeats || closed.alternates)) return result(REPEATED_GROUP);
        group = around.pop() ?? newGroup();
        group.repeats ||= closed.repeats;
        ways = closed.earlierWays + closed.ways;
      }
      group.repeats ||= times.most > 1;
      group.ways *= waysToRepeat(ways, times);
    }
  }
  return result();
}

interface Repetitions {
  least: number;
  most: number;
}

function repetitions(piece: Record<string, string | undefined>): Repetitions {
  if (piece.many) return { least: piece.many === '+' ? 1 : 0, most: Infinity };
  if (piece.optional) return { least: 0, most: 1 };
  if (!piece.least) return { least: 1, most: 1 };
  const least = Number(piece.least);
  if (!piece.comma) return { least, most: least };
  return { least, most: piece.most ? Number(piece.most) : Infinity };
}

/** Texts are short, and a repetition can't begin everywhere in them. */
const LONGEST_RUN = 100;

function waysToRepeat(ways: number, { least, most }: Repetitions): number {
  const longest = Math.min(most, LONGEST_RUN);
  const lengths = Math.max(1, longest - least + 1);
  return lengths * ways ** Math.max(1, longest);
}
