import { expect, it } from 'vitest';
import {
  aiGuessFrom,
  buildSuggestTaskPrompt,
  parseSuggestTaskAnswer,
  type TaskCandidate,
} from './suggest-task-prompt';
import { blockTitleLines } from './window-titles';

const candidate = (id: string, name = `Task ${id}`): TaskCandidate => ({
  id,
  name,
  project: 'Shop (Acme)',
  projectId: '7',
});

it('lists the windows with the most time as long as there is room', () => {
  const minutes = (count: number) => count * 60_000;
  const windows = [
    { appName: 'Code', windowTitle: 'short.ts', ms: 20_000 },
    { appName: 'Code', windowTitle: ' two\nlines ', ms: minutes(90) },
    { appName: '', windowTitle: '', urlBucket: 'acme.example', ms: minutes(120) },
    { appName: 'Terminal', windowTitle: ' ', ms: minutes(500) },
  ];
  const lines = ['2h · App · acme.example', '1h 30m · Code · two lines', '1m · Code · short.ts'];
  expect(blockTitleLines(windows)).toEqual(lines);
  expect(blockTitleLines(windows, 50)).toEqual(lines.slice(0, 2));
  expect(buildSuggestTaskPrompt({ titleLines: [], candidates: [candidate('1')] })).toBeNull();
});

it('offers each task that has a number and a name once', () => {
  const candidates = [candidate('1'), candidate(' 1 '), candidate('12a'), candidate('2', ' ')];
  const request = buildSuggestTaskPrompt({ titleLines: ['1m · A · b'], candidates });
  expect(request?.sent.map(({ id }) => id)).toEqual(['1']);
  expect(request?.prompt).toMatch(/\n1 \| Task 1 \| Shop \(Acme\)$/);
  const unusable = { titleLines: ['1m · A · b'], candidates: [candidate('x')] };
  expect(buildSuggestTaskPrompt(unusable)).toBeNull();
});

it('sends no more tasks than the prompt has room for', () => {
  const many = Array.from({ length: 60 }, (_, place) => candidate(`${place + 1}`, 'n'.repeat(200)));
  const titleLines = Array.from({ length: 5 }, () => 't'.repeat(290));
  const request = buildSuggestTaskPrompt({ titleLines, candidates: many });
  const { prompt = '', sent = [] } = request ?? {};
  expect(prompt.length).toBeLessThanOrEqual(4900);
  expect(prompt.split('\n').at(-1)).toMatch(new RegExp(`^${sent.length} \\| n{80} \\|`));
  const short = { titleLines: ['x'], candidates: many.map((one) => ({ ...one, name: 'n' })) };
  expect(buildSuggestTaskPrompt(short)?.sent).toHaveLength(40);
});

const sent = ['1', '2', '3', '4'].map((id) => candidate(id));

it.each<[what: string, answer: string, ok: boolean, taskIds: string[]]>([
  ['fenced JSON', '```json\n{"picks":[{"id":2},{"id":"#1"}]}\n```', true, ['2', '1']],
  ['a bare list', 'Sure: ["3", "3", "99", "2", "1", "4"]', true, ['3', '2', '1']],
  ['an empty list', '{"picks":[]}', true, []],
  ['words for none', '**No task** fits.', true, []],
  ['unknown tasks', '{"picks":[{"id":"99"}]}', false, []],
  ['other words', 'It was task 2.', false, []],
  ['another object', '{"id":"2"}', false, []],
])('reads %s', (_what, answer, ok, taskIds) => {
  const result = parseSuggestTaskAnswer(answer, sent);
  expect([result.ok, result.picks.map(({ taskId }) => taskId)]).toEqual([ok, taskIds]);
});

it('makes a guess of a pick in a project', () => {
  const { picks } = parseSuggestTaskAnswer('[{"id":1,"reason":" by\\ntitle "}, 2]', sent);
  expect(picks.map(({ reason }) => reason)).toEqual(['by title', 'Fits the window titles']);
  expect(aiGuessFrom(picks[0])).toMatchObject({
    source: 'ai',
    projectId: '7',
    projectName: 'Shop (Acme)',
    taskName: 'Task 1',
    confidenceLabel: 'AI guess',
  });
  expect(
    aiGuessFrom({ taskId: '1', taskName: '', projectId: null, projectName: '', reason: '' }),
  ).toBeNull();
});
