import type { ApiRequest } from '@common/requests/records';
import type { DayTimeline } from '@common/time-assistant/records/day';
import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { GuessRule } from '@common/time-assistant/records/rules';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord, jsonReply } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { effectScope, shallowRef, type EffectScope } from 'vue';
import type { CalendarEntry } from '../calendar/records';
import { useGuessRules } from '../rules/useGuessRules';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useCalendarEventEdits } from '../store/useCalendarEventEdits';
import { useCalendarRuleGuesses } from './useCalendarRuleGuesses';
import { useSuggestionGuesses } from './useSuggestionGuesses';

const HOUR = 3_600_000;

const suggestion = (...projectGuesses: ProjectGuess[]): SuggestedLog =>
  ({ id: 's', status: 'pending', startTime: 0, endTime: HOUR, projectGuesses }) as SuggestedLog;
const guess = (source: ProjectGuess['source'], more: Partial<ProjectGuess>): ProjectGuess => ({
  source,
  projectId: null,
  taskId: null,
  reason: '',
  ...more,
});
const standUp = {
  id: 'e',
  title: 'Stand-up',
  description: '',
  startTime: 0,
  endTime: HOUR,
  timeBlock: null,
} as CalendarEntry;
const rule = {
  id: 'r',
  accountUuid: 'a',
  enabled: true,
  field: 'calendar',
  matchType: 'contains',
  pattern: 'stand',
  target: { projectId: '5', projectName: 'Team', taskId: null, taskName: null },
  schedule: { days: [], from: '', to: '' },
} as unknown as GuessRule;

const suggestions = shallowRef<SuggestedLog[]>([]);
const entries = shallowRef<CalendarEntry[]>([]);
let scope: EffectScope;
let stored: GuessRule[];
let bridge: ReturnType<typeof createTestBridge>;

/** Tasks 1 and 2 exist, project 7 too. */
async function answer({ url = '' }: ApiRequest) {
  const [, kind, id] = /(tasks|projects)\/(\d+)\.json/.exec(url) ?? [];
  if (kind === 'projects' && id === '7') {
    return jsonReply({ project: { id: 7, name: 'Shop', company: { name: 'Acme' } } });
  }
  if (kind !== 'tasks' || Number(id) > 2) return jsonReply({}, 404);
  const task = { id: Number(id), content: `Task ${id}`, 'project-id': 7, 'project-name': 'Shop' };
  return jsonReply({ 'todo-item': task });
}

function open() {
  const guesses = scope.run(() => {
    const edits = useCalendarEventEdits();
    const { ruleGuessFor } = useCalendarRuleGuesses(() => entries.value);
    const { guessFor } = useSuggestionGuesses({
      suggestions: () => suggestions.value,
      calendarEvents: () => entries.value,
      edits,
      ruleGuessFor,
    });
    return { guessFor, ruleGuessFor };
  });
  if (!guesses) throw new Error('The scope has ended');
  return guesses;
}

const asked = () => bridge.desktop.apiRequest.mock.calls.length;

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  scope = effectScope();
  setActivePinia(createPinia());
  [stored, suggestions.value, entries.value] = [[], [], []];
  bridge = createTestBridge({
    apiRequest: answer,
    getTimeAssistantRules: async () => stored,
    saveTimeAssistantRules: async (_account, rules) => (stored = rules),
  });
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
  useTimeAssistantStore().timeline = { accountUuid: 'a' } as DayTimeline;
});
afterEach(() => scope.stop());

it('names the task behind a link, and shows no other guess until it is known', async () => {
  const history = guess('history', { projectId: '9', projectName: 'Old' });
  suggestions.value = [suggestion(history, guess('link', { taskId: '1' }))];
  const { guessFor } = open();
  const [first] = suggestions.value;
  if (!first) throw new Error('No suggestion');
  expect(guessFor(first)).toBeNull();
  await flushPromises();
  const named = guessFor(first);
  expect(named).toMatchObject({
    source: 'link',
    projectName: 'Shop',
    taskName: 'Task 1',
    confidenceLabel: 'Matched task link',
  });

  // The day loads again.
  const before = asked();
  suggestions.value = [{ ...first }];
  await flushPromises();
  expect([guessFor(first) === named, asked()]).toEqual([true, before]);
  useTimeAssistantStore().timeline = { accountUuid: 'b' } as DayTimeline;
  expect(guessFor(first)).toBeNull();
});

it.each<[what: string, ProjectGuess, shown: string | null]>([
  ['a project by its number', guess('tab', { projectId: '7' }), 'Shop (Acme)'],
  ['no task that is gone', guess('branch', { taskId: '404' }), 'Old'],
  ['no task that has moved', guess('link', { taskId: '2', projectId: '6' }), 'Old'],
])('guesses %s', async (_what, wanted, shown) => {
  suggestions.value = [
    suggestion(guess('history', { projectId: '9', projectName: 'Old' }), wanted),
  ];
  const { guessFor } = open();
  await flushPromises();
  expect(suggestions.value.map((one) => guessFor(one)?.projectName)).toEqual([shown]);
});

it('fills in the project of a rule for a meeting, and for the work during it', async () => {
  entries.value = [standUp];
  suggestions.value = [suggestion()];
  const { guessFor, ruleGuessFor } = open();
  await flushPromises();
  expect(ruleGuessFor(standUp)).toBeNull();

  await useGuessRules().saveRules('a', [rule]);
  await flushPromises();
  expect(ruleGuessFor(standUp)).toMatchObject({ projectName: 'Team', reason: 'during “Stand-up”' });
  expect(suggestions.value.map(guessFor)).toMatchObject([{ source: 'calendar', projectId: '5' }]);

  bridge.desktop.getTimeAssistantRules.mockRejectedValueOnce(new Error('Locked'));
  await useGuessRules().saveRules('a', []);
  await flushPromises();
  expect(ruleGuessFor(standUp)).not.toBeNull();
  await useGuessRules().saveRules('a', []);
  await flushPromises();
  expect(ruleGuessFor(standUp)).toBeNull();
});
