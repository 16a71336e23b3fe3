import type { ActivitySession } from '@common/time-assistant/records/activity';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { expect, it } from 'vitest';
import { applySummary } from './apply-summary';
import { buildSuggestionPrompt, suggestionAppBreakdown } from './suggestion-summary';

const nine = new Date(2027, 0, 5, 9).getTime();
const minutes = (count: number): number => count * 60_000;

const session = (id: string, appId: string, windowTitle: string, duration: number) =>
  ({ id, appId, appName: appId, windowTitle, urlBucket: null, duration }) as ActivitySession;

const workBlock = {
  startTime: nine,
  duration: minutes(95),
  category: 'coding',
  label: { title: 'Checkout', source: 'ticket', ticketId: 'WEB-214', projectName: 'webshop' },
  sessionIds: ['a', 'b', 'c', 'd'],
  appBreakdown: [
    { appName: 'Code.exe', appId: 'code', duration: minutes(90) },
    { appName: 'Terminal', appId: 'terminal', duration: minutes(5) },
  ],
  interruptions: [{ appName: 'Slack', duration: 45_000, windowTitle: 'general' }],
  backgroundSpans: [
    { type: 'meeting', appName: 'Zoom', duration: minutes(30), activeTime: minutes(4) },
  ],
} as unknown as WorkBlock;

const sessions = [
  session('a', 'code', 'cart.ts - webshop - Code', minutes(20)),
  session('b', 'code', 'checkout.ts - webshop - Code', minutes(40)),
  session('c', 'code', 'cart.ts - webshop - Code', minutes(30)),
  session('d', 'terminal', '', minutes(5)),
  session('other', 'code', 'elsewhere.ts', minutes(60)),
];

it('tells how long each window of an app was used', () => {
  const appInfoMap = {
    'Code.exe': { icon: 'data:'.padEnd(501, 'x'), dominantColor: '#123456' },
    Terminal: { icon: 'data:', dominantColor: null },
  };
  const [code, terminal] = suggestionAppBreakdown({ workBlock, log: null, sessions, appInfoMap });
  expect(code?.subItems.map(({ rawTitle, duration }) => [rawTitle, duration])).toEqual([
    ['cart.ts - webshop - Code', minutes(50)],
    ['checkout.ts - webshop - Code', minutes(40)],
  ]);
  expect([code?.icon?.length, code?.color]).toEqual([501, '#123456']);
  expect(terminal).toMatchObject({ icon: null, subItems: [] });
});

it('asks for a summary with everything that is known of a block', () => {
  const log = { projectId: 7, projectName: 'Shop', taskId: 1, taskName: 'Pay' } as SuggestedLog;
  const prompt = buildSuggestionPrompt({ workBlock, log, sessions });
  expect(prompt.slice(prompt.indexOf('\n---\n'))).toBe(`
---

Work block: Checkout
Time: 09:00 – 10:35 (1:35)
Category: coding
Detected ticket: WEB-214
Detected project / repo: webshop
Assigned Lumivane project: Shop
Assigned Lumivane task: Pay

## App / window breakdown
### Visual Studio Code — 1:30
- cart.ts - webshop - Code (0:50)
- checkout.ts - webshop - Code (0:40)

### Terminal — 0:05

## Interruptions during the block
- Slack: 45s (general)

## Background activity (running alongside the main work)
- Zoom (meeting): 0:30 on screen, 0:04 active`);
});

it('asks for a summary of a suggestion without a block', () => {
  const log = { projectId: null, projectName: 'webshop', duration: 45_000 } as SuggestedLog;
  const prompt = buildSuggestionPrompt({ workBlock: null, log, fallbackTitle: 'Call' });
  expect(prompt).toContain('\nWork block: Call\nTime:  (45s)\nDetected project / repo: webshop\n');
  expect(prompt).toMatch(/## App \/ window breakdown$/);
});

it.each<[description: string, summary: string, mode: 'replace' | 'append', expected: string]>([
  ['Mine', ' Its ', 'replace', 'Its'],
  ['Mine', ' ', 'replace', 'Mine'],
  ['Mine \n', 'Its', 'append', 'Mine\nIts'],
  [' ', 'Its', 'append', 'Its'],
])('puts into %j the summary %j (%s)', (description, summary, mode, expected) => {
  expect(applySummary(description, summary, mode)).toBe(expected);
});
