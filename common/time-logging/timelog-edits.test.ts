import { afterAll, describe, expect, it, vi } from 'vitest';
import {
  deleteConfirmation,
  startFromForm,
  timelogChanges,
  timelogPatchBody,
  type TimelogEntry,
  type TimelogForm,
} from './timelog-edits';

// West of London, where a date's own text means the day before.
vi.stubEnv('TZ', 'America/New_York');
afterAll(() => vi.unstubAllEnvs());

const at = (hour: number, minute: number, second = 0) =>
  new Date(2025, 2, 5, hour, minute, second).getTime();

describe('the start in a form', () => {
  it.each([
    ['12:15 AM', at(0, 15)],
    ['12:15 PM', at(12, 15)],
    ['7:05pm', at(19, 5)],
    ['7:5 PM', null],
    ['', null],
  ])('reads %s', (label, start) => {
    expect(startFromForm(new Date(2025, 2, 5, 23), label)).toBe(start);
    expect(startFromForm('2025-03-05', label)).toBe(start);
  });

  it('needs a date', () => {
    expect(startFromForm(null, '07:05 PM')).toBeNull();
    expect(startFromForm('soon', '07:05 PM')).toBeNull();
  });
});

describe('an edit', () => {
  const entry: TimelogEntry = {
    minutes: 90,
    startTime: at(9, 5, 40),
    isBillable: true,
    project: { id: 7, name: 'Website' },
    task: { id: '70', name: 'Review' },
  };
  const form: TimelogForm = {
    description: '',
    minutes: 90,
    date: new Date(2025, 2, 5),
    startTime: '09:05 AM',
    isBillable: true,
    projectId: '7',
    taskId: 70,
  };

  it('leaves a start alone in the hour that comes twice', () => {
    const startTime = Date.parse('2025-11-02T06:30:00Z');
    const untouched = { ...form, date: new Date(startTime), startTime: '01:30 AM' };
    expect(timelogChanges({ ...entry, startTime }, untouched)).toEqual({});
  });

  it.each<[string, Partial<TimelogForm>, object]>([
    ['nothing', {}, {}],
    ['the duration', { minutes: 120 }, { hours: 0, minutes: 120 }],
    ['the text', { description: 'Review' }, { description: 'Review' }],
    ['the task', { taskId: null }, { taskId: null }],
    ['the project, which takes the task along', { projectId: 8 }, { projectId: 8, taskId: 70 }],
    ['the start', { startTime: '9:06 AM' }, { date: '2025-03-05', time: '14:06:00', isUtc: true }],
    [
      'the start, on the next day in London',
      { startTime: '11:30 PM', isBillable: false },
      { date: '2025-03-06', time: '04:30:00', isUtc: true, isBillable: false },
    ],
    ['the start to something unreadable', { startTime: 'noon' }, {}],
  ])('sends %s', (_what, edit, timelog) => {
    const changes = timelogChanges(entry, { ...form, ...edit });
    expect(timelogPatchBody(changes)).toEqual({ timelog });
  });

  it.each<[TimelogEntry, string]>([
    [entry, '1h 30m on Review at 9:05 AM today'],
    [{ ...entry, task: null, startTime: at(0, 5) }, '1h 30m on Website at 12:05 AM today'],
    [{ minutes: 0 }, 'This time'],
  ])('asks before it deletes', (timelog, what) => {
    expect(deleteConfirmation(timelog, at(20, 0))).toEqual({
      title: 'Delete this time?',
      message: `${what} will be deleted from Lumivane. This can't be undone.`,
    });
  });

  it('names another day in the user’s language', () => {
    const { message } = deleteConfirmation(entry, at(20, 0) + 86_400_000);
    expect(message).toMatch(/ at 9:05 AM on .*\b5\b.* will be deleted/);
  });
});
