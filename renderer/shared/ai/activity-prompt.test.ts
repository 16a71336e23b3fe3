import type { ActivitySession } from '@common/time-assistant/records/activity';
import { expect, it } from 'vitest';
import { buildActivityPrompt, descriptionIn } from './activity-prompt';

const session = (appId: string, windowTitle: string, seconds: number) =>
  ({ appId, appName: appId, windowTitle, duration: seconds * 1000 }) as ActivitySession;

it('lists the most used apps with their longest titles', () => {
  const startMs = new Date(2027, 2, 4, 9, 5).getTime();
  const prompt = buildActivityPrompt({
    startMs,
    endMs: startMs + 3_600_000,
    taskName: 'Header',
    sessions: [
      ...Array.from({ length: 12 }, (_, index) => session(`app${index}`, '', 60 + index)),
      session('code.exe', 'short.ts', 120),
      session('code.exe', 'long.ts', 600),
    ],
  });
  const activity = prompt.slice(prompt.indexOf('---'));
  expect(activity).toContain('Logged time: 09:05 – 10:05 (1:00)\nLumivane task: Header\n\n##');
  expect(activity).toContain('### Visual Studio Code — 0:12\n- long.ts (0:10)\n- short.ts (0:02)');
  expect(activity.match(/^###/gm)).toHaveLength(10);
});

it.each([
  ['a label and quotes', 'Summary: "Fixed the header."', 'Fixed the header.'],
  ['several lines', '- Fixed it.\n- Tested it.', 'Fixed it. Tested it.'],
  ['a long text', `${'a'.repeat(350)}. ${'b'.repeat(250)}`, `${'a'.repeat(350)}.`],
  ['a long text without an end', `${'word '.repeat(100)}`, `${'word '.repeat(79)}word…`],
])('takes a description out of %s', (_what, answer, description) => {
  expect(descriptionIn(answer)).toBe(description);
});
