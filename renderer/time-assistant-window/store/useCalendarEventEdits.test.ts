import type { CalendarEventState } from '@common/time-assistant/records/edits';
import { useAccountStore } from '@shared/accounts/account-store';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { flushPromises } from '@vue/test-utils';
import { createPinia, setActivePinia } from 'pinia';
import { beforeEach, expect, it } from 'vitest';
import { effectScope, shallowRef } from 'vue';
import type { CalendarEntry, EntryTimelog } from '../calendar/records';
import { useCalendarEventEdits, type CalendarEventEdits } from './useCalendarEventEdits';

const entry = { id: 'e1', title: 'Stand-up', status: 'confirmed', timelog: null } as CalendarEntry;
let stored: CalendarEventState[];
let answerStates: (() => void) | null;

beforeEach(() => {
  stored = [];
  answerStates = null;
  createTestBridge({
    getCurrentAccountUuid: async () => 'a',
    getCalendarEventStates: async () => {
      const answer = structuredClone(stored);
      if (answerStates) await new Promise<void>((resolve) => (answerStates = resolve));
      return answer;
    },
    updateCalendarEvent: async (id, accountUuid, changes) => {
      const { projectId, description } = changes;
      stored = [{ id, accountUuid, projectId, description, status: 'accepted' }];
    },
  });
  setActivePinia(createPinia());
  useAccountStore().setCurrentAccount(accountRecord('a'), true);
});

const timelogAt = (id: number, timeLogged: string | null) => ({ id, timeLogged }) as EntryTimelog;

async function open(entries?: () => CalendarEntry[]): Promise<CalendarEventEdits> {
  const edits = effectScope(true).run(() => useCalendarEventEdits(entries));
  if (!edits) throw new Error('No scope');
  await flushPromises();
  return edits;
}

it('lays the edits over an entry, and over them what was logged', async () => {
  const nobodys = { projectId: null, projectName: null, taskId: 9, billable: false };
  stored = [{ id: 'e1', accountUuid: 'a', ...nobodys, status: 'pending', description: 'Planning' }];
  const { getCalendarEventWithEdits } = await open();
  const timelog = {
    id: 5,
    minutes: 15,
    isBillable: true,
    description: '',
    timeLogged: null,
    project: { id: 7, name: 'Website' },
    task: { id: 8, content: 'Plan' },
  };
  expect(getCalendarEventWithEdits({ ...entry, timelog })).toMatchObject({
    title: 'Stand-up',
    description: 'Planning',
    projectId: 7,
    projectName: 'Website',
    taskId: 8,
    taskName: 'Plan',
    billable: true,
    timeLogId: 5,
    status: 'pending',
  });
  const untouched = { ...entry, id: 'e2' };
  expect(getCalendarEventWithEdits(untouched)).toBe(untouched);
});

it('keeps an entry’s own description until somebody writes another', async () => {
  stored = [
    { id: 'e1', accountUuid: 'a', projectId: 7, description: null },
    { id: 'e2', accountUuid: 'a', description: '' },
  ];
  const { getCalendarEventWithEdits } = await open();
  const descriptions = ['e1', 'e2'].map(
    (id) => getCalendarEventWithEdits({ ...entry, id, description: 'Agenda' }).description,
  );
  expect(descriptions).toEqual(['Agenda', '']);
});

it('shows an edit that was made while an older answer was on its way', async () => {
  const edits = await open();
  answerStates = () => {};
  const load = edits.loadCalendarEventStates();
  await flushPromises();
  await edits.updateCalendarEventEdits('e1', { projectId: 7 });
  const answerOld = answerStates;
  answerStates = null;
  answerOld?.();
  await load;
  expect(edits.calendarEventEdits.value.get('e1')).toMatchObject({ projectId: 7 });
});

it('marks an entry as logged until its time log is deleted', async () => {
  const edits = await open();
  const edited = () => edits.calendarEventEdits.value.get('e1');
  const target = { projectId: 7, projectName: 'Website', taskId: 8, taskName: 'Plan' };
  edits.markCalendarEventLogged('e1', { timeLogId: '5', ...target });
  expect(edited()).toMatchObject({ status: 'logged', projectName: 'Website' });
  edits.forgetCalendarEventLog(null);
  expect(edited()?.status).toBe('logged');
  edits.forgetCalendarEventLog(5);
  expect(edited()).toMatchObject({ status: 'accepted', timeLogId: null });
  await edits.restoreCalendarEvent('e1');
  expect(edited()).toMatchObject({ status: 'pending', projectId: null, taskId: null });
});

it('offers an entry again once its time log has gone from the service, not while that is late', async () => {
  const listed = shallowRef(['e1', 'e2'].map((id) => ({ ...entry, id, calendarId: 3 })));
  const edits = await open(() => listed.value);
  const statuses = () => [...edits.calendarEventEdits.value.values()].map(({ status }) => status);
  const list = async (...timeLogged: (string | null | undefined)[]) => {
    listed.value = listed.value.map((one, place) => {
      const at = timeLogged[place];
      return { ...one, timelog: at === undefined ? null : timelogAt(place + 5, at) };
    });
    await flushPromises();
  };
  edits.markCalendarEventLogged('e1', { timeLogId: 5, projectId: 7 });
  edits.markCalendarEventLogged('e2', { timeLogId: '6', projectId: 7 });
  // The first one is only remembered here.
  await list(null, '2027-01-05T09:00:00Z');
  expect(statuses()).toEqual(['logged', 'logged']);
  await list();
  expect(statuses()).toEqual(['logged', 'accepted']);
});

it('forgets the edits of another account', async () => {
  stored = [{ id: 'e1', accountUuid: 'a', status: 'discarded' }];
  const edits = await open();
  expect(edits.calendarEventEdits.value.size).toBe(1);
  stored = [];
  useAccountStore().setCurrentAccount(accountRecord('b'), true);
  await flushPromises();
  expect(edits.calendarEventEdits.value.size).toBe(0);
});
