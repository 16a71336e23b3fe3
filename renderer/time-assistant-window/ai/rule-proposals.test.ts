import { expect, it } from 'vitest';
import { buildSuggestPatternPrompt, parseSuggestPatternAnswer } from './rule-patterns';
import { ruleTargetFrom, suggestRuleFromActivity, type ActivityWindow } from './rule-proposals';
import { sharedTitlePattern } from './shared-title-pattern';

it.each<[text: string, others: string[], pattern: string | null, count?: number]>([
  [
    'Invoice review – Acme Corp – Google Chrome',
    ['Acme Corp roadmap – Google Chrome'],
    'Acme Corp',
    2,
  ],
  ['Checkout - webshop - Code', ['Basket - WEBSHOP - Code', 'Inbox - Code'], 'webshop', 2],
  ['İstanbul – Atlas Museum', ['Atlas Museum map'], 'Atlas Museum', 2],
  ['Report 2027-01-05', ['Draft 2027-01-05'], null],
  ['Plan – Google Chrome', ['Mail – Google Chrome'], null],
  ['Design', ['Design', ''], null],
  ['Weekly', [], null],
])('finds what %j shares with %j', (text, others, pattern, count) => {
  const found = sharedTitlePattern({ text, others, appNames: ['Code'] });
  expect(found?.pattern ?? null).toBe(pattern);
  expect(found?.count).toBe(count);
});

const editor: ActivityWindow = { appName: 'Easel', windowTitle: 'Homepage – Acme Corp', ms: 5 };

it.each<[what: string, Parameters<typeof suggestRuleFromActivity>[0], proposal: string | null]>([
  ['a calendar entry', { items: [editor], calendarTitle: ' Stand-up ' }, 'calendar: Stand-up'],
  ['an empty title', { items: [editor], calendarTitle: '  ' }, 'title: Homepage – Acme Corp'],
  [
    'titles with a name in common',
    { items: [editor, { appName: 'Mail', windowTitle: 'Acme Corp: offer', ms: 9 }] },
    'title: Acme Corp',
  ],
  [
    'the first of equals',
    {
      items: [
        { urlBucket: 'one.example', ms: 3 },
        { appName: 'Two', ms: 3 },
      ],
    },
    'site: one.example',
  ],
  [
    'apps alone',
    { items: [{ appName: 'Photo Lab' }, { appName: 'Photo Lab 2' }] },
    'app: Photo Lab',
  ],
  ['nothing', { items: [{ windowTitle: ' ', ms: 9 }] }, null],
])('proposes a rule for %s', (_what, activity, expected) => {
  const proposal = suggestRuleFromActivity(activity);
  expect(proposal && `${proposal.field}: ${proposal.pattern}`).toBe(expected);
});

it('sends the work to the project of its task', () => {
  const task = { id: 4, name: 'Plan', projectId: 9 };
  expect(ruleTargetFrom({ projectId: '7', projectName: 'Shop', task })).toEqual({
    projectId: '9',
    projectName: 'Shop',
    taskId: '4',
    taskName: 'Plan',
  });
  expect(ruleTargetFrom({ projectId: 7 })).toMatchObject({ projectId: '7', taskId: null });
  expect(ruleTargetFrom({ projectId: '', task })).toBeNull();
});

it.each<[answer: string, found: string | null]>([
  ['{"field":"title","pattern":"“acme corp” –"}', 'title: acme corp'],
  ['{"pattern":"Homepage"}', 'title: Homepage'],
  ['{"field":"app","pattern":"Easel"}', 'app: Easel'],
  ['{"field":"title","pattern":"Acme Corporation"}', null],
  ['{"field":"title","pattern":"Easel"}', null],
  ['{"field":"title","pattern":"page"}', null],
  ['{"field":"site","pattern":"Acme Corp"}', null],
  ['["Acme Corp"]', null],
  ['Acme Corp', null],
])('takes a pattern from %s only when it would match', (answer, expected) => {
  const items = [editor, { appName: 'Easel', windowTitle: 'Easel', ms: 1 }];
  const request = buildSuggestPatternPrompt({ items, targetName: 'Shop', field: 'app' });
  expect(request?.prompt).toContain('looks at the app name');
  const found = request && parseSuggestPatternAnswer(answer, request.sentTexts);
  expect(found && `${found.field}: ${found.pattern}`).toBe(expected);
});
