import type { ProjectGuess } from '@common/time-assistant/records/guesses';
import type { SuggestedLog } from '@common/time-assistant/records/suggestions';
import { makeDay } from '@dev/profile/activity/made-day';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it, vi } from 'vitest';
import { effectScope } from 'vue';
import type { ListedCalendarEntry } from '../calendar/records';
import type { SuggestionUpdates } from '../dialogs/log/records';
import { useTimeAssistantStore } from '../store/time-assistant-store';
import { useCalendarEventEdits } from '../store/useCalendarEventEdits';
import type { SuggestionListItem } from '../timeline/useSuggestionList';
import { useItemEditing } from './useItemEditing';
import { useSuggestionPrompt } from './useSuggestionPrompt';
import { useTimelineDialogs } from './useTimelineDialogs';

const day = { date: '2027-01-05', accountUuid: 'a' };
const target = { projectId: '3', projectName: 'Website', taskId: null, taskName: null };
const meeting = { id: 'event', title: 'Stand-up', startTime: 1, duration: 900_000 };
const listed = { key: '', status: 'accepted', startTime: 1, height: 1 } as const;

const eventItem = (more: Partial<ListedCalendarEntry>): SuggestionListItem => ({
  ...listed,
  type: 'calendar',
  event: { ...meeting, ...more } as ListedCalendarEntry,
});
const logItem = (more: Partial<SuggestedLog>): SuggestionListItem => ({
  ...listed,
  type: 'log',
  log: { id: 'sug', ...more } as SuggestedLog,
});

let bridge: ReturnType<typeof createTestBridge>;
beforeEach(() => {
  bridge = createTestBridge({ getCalendarEventStates: async () => [] });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

function openEditing(guess: ProjectGuess | null = null, dialogs = useTimelineDialogs()) {
  const editing = effectScope().run(() => {
    const edits = useCalendarEventEdits();
    return useItemEditing({ dialogs, edits, guessFor: () => guess }, () => null);
  });
  if (!editing) throw new Error('No scope');
  return { dialogs, ...editing };
}

it.each([
  ['leaves a rule its project', { ...target, _fromRule: true }, target, {}],
  [
    'takes another one from the person',
    { ...target, _fromRule: true },
    { ...target, projectId: 4 },
    { projectId: 4 },
  ],
  ['keeps the person’s own', target, target, target],
])('%s when a meeting is edited', async (_name, event, chosen, stored) => {
  const { dialogs, onSaved } = openEditing();
  dialogs.open('editItem', eventItem(event));
  const updates: SuggestionUpdates = { ...chosen, billable: true };
  await onSaved({ day, suggestionId: 'event', updates, ruleToOpen: null });
  const [id, account, changes] = bridge.desktop.updateCalendarEvent.mock.calls[0] ?? [];
  expect([id, account]).toEqual(['event', 'a']);
  expect(changes).toMatchObject({ billable: true, ...stored });
  expect('projectId' in (changes ?? {})).toBe('projectId' in stored);
});

it.each([undefined, false])('edits a meeting that is billable as before: %s', (billable) => {
  const { dialogs, editing } = openEditing();
  dialogs.open('editItem', eventItem({ billable }));
  // Without an answer the dialog begins as the last log was.
  expect(editing.value?.suggestion.billable).toBe(billable);
});

it.each<[string, SuggestionListItem, ProjectGuess | null, object]>([
  [
    'its own project and task',
    logItem({ ...target, taskId: 8, taskName: 'Design' }),
    null,
    { projectId: '3', task: { id: 8 } },
  ],
  [
    'what was guessed',
    logItem({ projectId: null }),
    { source: 'tab', projectId: '5', taskId: '9', reason: '' },
    { projectId: '5', task: { id: '9' } },
  ],
  ['nothing', eventItem({}), null, { projectId: 'none', task: null }],
])('begins to pick a project with %s', (_name, item, guess, begun) => {
  const { dialogs, picking } = openEditing(guess);
  dialogs.open('pickProject', item);
  expect(picking.value).toMatchObject(begun);
});

it('knows the item of a dialog that was open before its code was there', () => {
  const dialogs = useTimelineDialogs();
  const item = logItem({ projectId: null });
  dialogs.open('pickProject', item);
  expect(openEditing(null, dialogs).picking.value).toMatchObject({ item });
});

it('has the AI summarise the work of the suggestion that is logged', async () => {
  const recorded = makeDay(day.date, 'a', { sessions: 6, blocks: 3 });
  bridge.desktop.getDayTimeline.mockResolvedValue(recorded);
  const store = useTimeAssistantStore();
  store.setSelectedDate(day.date);
  await vi.waitFor(() => expect(store.suggestedLogs).toHaveLength(3));

  const others = { calendarEvents: [], timelogs: [], trackingState: 'off' } as const;
  const promptFor = useSuggestionPrompt({ ...store, ...others });
  const prompt = promptFor(recorded.suggestedLogs[1]?.id ?? null);
  const named = [...(prompt?.matchAll(/Piece of work \d|Ticket \d/g) ?? [])].map(([name]) => name);
  expect(named).toEqual(['Piece of work 1', 'Ticket 2', 'Ticket 3']);
});
