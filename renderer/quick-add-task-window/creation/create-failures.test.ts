import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import { ApiError } from '@shared/api/api-error';
import { expect, it } from 'vitest';
import { subtaskErrorText, taskCreateErrorMessage } from './create-error-message';
import { createOutcome, stopsRemainingSubtasks } from './create-outcome';
import { resultLine } from './result-texts';

const refusal = (status: number, body = '') => new ApiError(`HTTP ${status}`, { status, body });

it.each<[string, Error, 'failed' | 'uncertain', boolean]>([
  ['nothing left the computer', new ApiError('offline', { notSent: true }), 'failed', true],
  ['no answer came', new ApiError('closed', { maybeSaved: true }), 'uncertain', true],
  ['the answer took too long', new Error('timed out after 30 s'), 'uncertain', true],
  ['nobody listens', new Error('net::ERR_CONNECTION_REFUSED'), 'failed', true],
  ['a gateway gave up', refusal(504), 'uncertain', true],
  ['the service has a problem', refusal(500), 'failed', true],
  ['the session has ended', refusal(401), 'failed', true],
  ['the service refuses this one', refusal(422), 'failed', false],
])('knows what may be there when %s', (_name, error, outcome, stops) => {
  expect(createOutcome(error)).toBe(outcome);
  expect(stopsRemainingSubtasks(error, outcome)).toBe(stops);
});

it.each<[Error, boolean, string]>([
  [new ApiError('x', { maybeSaved: true }), true, 'The task may have been saved'],
  [new Error('net::ERR_CONNECTION_REFUSED'), true, "You're offline, so the task wasn't created."],
  [new Error('broken'), false, "You're offline, so the task wasn't created."],
  [new Error('timed out'), true, 'The task may have been saved'],
  [refusal(502), true, 'The task may have been saved'],
  [refusal(403), true, 'add tasks to this project.'],
  [refusal(404), true, "The project or task list wasn't found."],
  [refusal(503, 'Back at noon'), true, 'in a moment.\n\nLumivane said: Back at noon'],
])('tells of %s', (error, online, words) => {
  expect(taskCreateErrorMessage(error, { isProjectTask: true, online }).message).toContain(words);
});

it('gives a subtask one line', () => {
  expect(subtaskErrorText(refusal(422, '{"MESSAGE":"Too late"}'))).toBe('Too late');
  expect(subtaskErrorText(refusal(403))).toBe(
    "You don't have permission to add tasks to this project.",
  );
});

it.each<[SubtaskDraft['status'][], string]>([
  [['created', 'creating', 'pending'], ''],
  [['created', 'failed', 'pending'], " 1 subtask wasn't: retry, or remove it."],
  [['created', 'created'], ' Every subtask is done.'],
])('tells of subtasks that are %s only what is sure', (statuses, words) => {
  const rows = statuses.map((status) => newSubtaskDraft('Call', { status }));
  expect(resultLine({ taskName: 'Plan', taskId: 7 }, rows)).toBe(`"Plan" was created.${words}`);
});
