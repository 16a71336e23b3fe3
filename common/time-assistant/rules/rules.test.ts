import { expect, it } from 'vitest';
import type { GuessRule } from '../records/rules';
import type { SuggestedLog } from '../records/suggestions';
import { prepareCalendarRules, prepareRules } from './prepared-rules';
import { checkRegexSafety, mayTakeLong } from './regex-safety';
import { normaliseRule } from './rule';
import { findRuleConflicts } from './rule-conflicts';
import { guessFromCalendarRules, guessFromRules } from './rule-guesses';
import { type RuleSession } from './rule-matching';
import { previewRules } from './rule-preview';
import { describeSchedule, scheduledMs } from './rule-schedule';
import { describePattern, ruleDisplayName } from './rule-texts';
import { validateRule } from './validate-rule';

const MINUTE = 60_000;
/** A Thursday. */
const at = (hours: number, minutes = 0): number => new Date(2026, 2, 5, hours, minutes).getTime();

function makeRule(given: object = {}): GuessRule {
  const target = { projectId: 7, projectName: 'Site' };
  const rule = normaliseRule({ id: 'r', pattern: 'budget', target, ...given }, 'ada');
  if (!rule) throw new Error('Not a rule');
  return rule;
}

function session(windowTitle: string, minutes: number, start = at(10)): RuleSession {
  const duration = minutes * MINUTE;
  const endTime = start + duration;
  return {
    startTime: start,
    endTime,
    duration,
    appName: 'EXCEL.EXE',
    windowTitle,
    urlBucket: null,
  };
}

const guess = (rules: GuessRule[], sessions: RuleSession[]) =>
  guessFromRules({ rules, sessions, accountUuid: 'ada' });

it('makes a whole rule of what it is given', () => {
  const given = {
    name: ` ${'n'.repeat(100)}`,
    matchType: 'containsAny',
    pattern: ` alpha \n\nALPHA\r\n${'b'.repeat(190)}\nlast`,
    target: { projectId: 7, taskName: 'without a task' },
    schedule: { days: [5, 1, 1, 9, 'x'], from: '09:00' },
  };
  expect(normaliseRule(given, 'ada')).toEqual({
    id: null,
    accountUuid: 'ada',
    name: 'n'.repeat(80),
    enabled: true,
    field: 'any',
    matchType: 'containsAny',
    pattern: `alpha\n${'b'.repeat(190)}`,
    target: { projectId: '7', projectName: null, taskId: null, taskName: null },
    schedule: { days: [1, 5], from: '09:00', to: '' },
    createdAt: null,
    updatedAt: null,
  });
  expect([normaliseRule('rule', 'ada'), normaliseRule({}, '')]).toEqual([null, null]);
});

it('names what is wrong with a rule', () => {
  const rule = makeRule({ pattern: ' ', target: null, schedule: { from: '09:00' } });
  expect(validateRule(rule)).toEqual({
    pattern: 'Enter the text to look for.',
    target: 'Choose the project (and task, if any) this work is for.',
    schedule: 'Set both a start and an end time, or neither.',
  });
  expect(validateRule(makeRule())).toEqual({});
});

it.each([
  ['\\bfoo\\b', null],
  ['(ab){2}(a|b)?x{2}', null],
  ['[(a+)+]|\\(a+\\)+', null],
  ['a{,5}{2', null],
  ['(a+)+', 'A repeated group'],
  ['(?:a|b)*?', 'A repeated group'],
  ['(a{2}){3}', 'A repeated group'],
  ['((a+)b){1,2}', 'A repeated group'],
  // An empty class, and one that takes everything: the group isn't part of them.
  ['[^](a+)+]', 'A repeated group'],
  ['a+b+c+', 'Use at most 2 of'],
  ['(\\w+)\\s\\1', 'Backreferences'],
  ['(', "That isn't a valid"],
  ['a'.repeat(201), 'Keep it under 200'],
])('checks the expression %s', (pattern, error) => {
  const check = checkRegexSafety(pattern);
  expect(check.ok ? null : check.error).toEqual(error && expect.stringContaining(error));
});

it.each([
  ['(ERP|CRM)-\\d+.*invoice', false],
  ['a{0,9}'.repeat(7) + 'b', true],
  ['(a|a)'.repeat(30) + 'b', true],
  ['((a|a))*b', true],
  ['(a?){60}b', true],
])('knows whether %s can take long although it passes', (pattern, isSlow) => {
  expect([checkRegexSafety(pattern).ok, mayTakeLong(pattern)]).toEqual([true, isSlow]);
});

it.each([
  ['every day', {}, 24 * 60],
  ['office hours', { from: '09:00', to: '17:00' }, 8 * 60],
  ['nights', { from: '22:00', to: '06:00' }, 8 * 60],
  ['Thursdays', { days: [4], from: '09:00', to: '17:00' }, 5 * 60],
  ['Wednesdays', { days: [3] }, 0],
])('counts the hours of %s in a day from noon to noon', (_, schedule, minutes) => {
  const scheduled = scheduledMs(makeRule({ schedule }).schedule, at(12), at(36));
  expect(scheduled / MINUTE).toBe(minutes);
});

it('guesses the project of the first rule that matches enough', () => {
  const rules = [
    { ...makeRule(), accountUuid: 'bob' },
    makeRule({ id: 'off', enabled: false }),
    makeRule({ id: 'app', field: 'app', matchType: 'containsAny', pattern: 'word\nexcel' }),
    makeRule({ id: 'title', field: 'title' }),
  ];
  const sessions = [session('Budget 2027', 3), session('Letters', 7)];
  expect(guess(rules, sessions)).toMatchObject({
    source: 'rule',
    ruleId: 'app',
    ruleName: '“word” or “excel”',
    projectId: '7',
    reason: '“word” or “excel” in the app, 10m',
  });
  expect(guess(rules.slice(3), sessions)).toMatchObject({
    ms: 3 * MINUTE,
    matchedTitles: ['Budget 2027'],
  });
  expect(guess(rules.slice(3), [session('Budget', 2), session('Letters', 8)])).toBeNull();
  expect(guess(rules.slice(3), [session('Budget', 0.9)])).toBeNull();

  const morning = [makeRule({ schedule: { from: '08:00', to: '10:02' } })];
  expect(guess(morning, [session('Budget', 5)])?.ms).toBe(2 * MINUTE);
});

it('gives up on a pattern that was stopped, for the rest of the run', () => {
  const tested: string[] = [];
  const testPattern = (pattern: string) => () => {
    tested.push(pattern);
    return pattern === 'slow' ? null : true;
  };
  const rules = ['slow', 'quick'].map((pattern) => makeRule({ matchType: 'regex', pattern }));
  const prepared = prepareRules(rules, 'ada', testPattern);
  const ask = () =>
    guessFromRules({ rules: prepared, sessions: [session('x', 5)], accountUuid: 'ada' });
  expect([ask()?.ruleName, ask()?.ruleName]).toEqual(['“quick”', '“quick”']);
  expect(tested.filter((pattern) => pattern === 'slow')).toHaveLength(1);
});

it('guesses the project of calendar entries', () => {
  const rules = [
    makeRule({ field: 'calendar', schedule: { from: '09:00', to: '12:00' } }),
    makeRule(),
  ];
  const ask = (entry: object, accountUuid = 'ada') =>
    guessFromCalendarRules({
      entry: { title: 'Budget', startTime: at(9), endTime: at(10), ...entry },
      rules: prepareCalendarRules(rules, 'ada'),
      accountUuid,
    })?.reason;
  expect(ask({})).toBe('during “Budget”');
  expect(ask({ startTime: at(11), endTime: at(14) })).toBeUndefined();
  expect(ask({}, 'bob')).toBeUndefined();
  const block = {
    isTimeBlock: true,
    title: '',
    timeBlock: { taskName: '', projectName: 'Q3 budget' },
  };
  expect(ask(block)).toBe('during “Q3 budget”');
  expect(ask({ title: 'Lunch', description: 'budget' })).toBeUndefined();
});

it('previews what each rule matches and decides', () => {
  const rules = [
    makeRule({ enabled: false }),
    makeRule({ pattern: 'letters' }),
    makeRule({ matchType: 'regex', pattern: 'budget|letters' }),
    makeRule({ field: 'calendar' }),
    makeRule({ pattern: '' }),
  ];
  const suggestions = ['Budget', 'Letters', 'Hidden letters'].map((id) => ({
    id,
    status: id.startsWith('Hidden') ? 'discarded' : 'pending',
  })) as SuggestedLog[];
  const sessionsOf = ({ id }: SuggestedLog) => [session(id, 5)];
  const previews = previewRules({ rules, suggestions, sessionsOf, accountUuid: 'ada' });
  expect(previews.map(({ matches, wins }) => [matches, wins])).toEqual([
    [1, 0],
    [1, 1],
    [2, 1],
    [0, 0],
    [0, 0],
  ]);
  expect(previews.map(({ calendar }) => calendar)).toEqual([false, false, false, true, false]);
  expect(previews[4]?.error).toBe('Enter the text to look for.');

  const stopped = previewRules({
    rules,
    suggestions,
    sessionsOf,
    accountUuid: 'ada',
    testPattern: () => () => null,
  });
  expect(stopped.map(({ slow }) => slow)).toEqual([false, false, true, false, false]);
});

const words = { matchType: 'containsAny', pattern: 'alpha\nbeta' };
const elsewhere = { target: { projectId: 8 } };
it.each([
  ['same words in another order', words, { ...words, pattern: 'Beta\nalpha' }, 'duplicate'],
  ['same words, another project', words, { ...words, ...elsewhere }, 'shadowed'],
  ['a longer word', words, { pattern: 'alphabet' }, 'shadowed'],
  ['a shorter word', words, { pattern: 'alp' }, undefined],
  ['one field of any', words, { ...words, field: 'title' }, 'shadowed'],
  ['a calendar entry', words, { ...words, field: 'calendar' }, undefined],
  ['another day', { schedule: { days: [1] } }, { schedule: { days: [2] } }, undefined],
  ['more days', { schedule: { days: [1] } }, { schedule: { days: [1, 2] } }, 'overlap'],
  ['one that is off', { enabled: false }, {}, undefined],
  ['a text and the same expression', {}, { matchType: 'regex' }, undefined],
])('finds the conflict between a rule and %s', (_, earlier, later, kind) => {
  expect(findRuleConflicts([makeRule(earlier), makeRule(later)])[0]?.kind).toBe(kind);
});

it('describes rules', () => {
  const list = makeRule({ matchType: 'containsAny', pattern: 'a\nb\nc' });
  expect(describePattern(list)).toBe('“a”, “b” or “c”');
  expect(describePattern(makeRule({ pattern: '' }))).toBe('“”');
  const expression = makeRule({ matchType: 'regex', pattern: 'a+' });
  expect([describePattern(expression), ruleDisplayName(expression)]).toEqual(['/a+/', '“a+”']);
  const weekdays = { days: [1, 2, 3, 4, 5], from: '09:00', to: '17:00' };
  expect(describeSchedule(weekdays)).toBe('Mon–Fri, 09:00–17:00');
});
