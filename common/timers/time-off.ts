import { isIdSet } from '../service/ids';
import { isRecord } from '../values/is-record';
import type { UnavailableDay, UnavailableEntry } from './records';

const HOLIDAYS = 'publicHolidays';
const ABSENCES = 'unavailableTimes';
const UNKNOWN_LABEL = 'Unavailable';

/** The service's names of kinds of time off, as people read them. */
const LABELS = new Map([
  ['Paid Time Off', 'Paid time off'],
  ['Sick Leave', 'Sick leave'],
  ['Meeting', 'Meeting'],
  ['Other', 'Other'],
  ['Training', 'Training'],
  ['Public Holiday', 'Public holiday'],
  ['Time off', 'Time off'],
]);

export function unavailableLabel(typeName: string | null | undefined): string {
  return LABELS.get(typeName ?? '') ?? UNKNOWN_LABEL;
}

/** The pieces of time off on a day, from the service's answer for a range. */
export function unavailableTimesOn(answer: unknown, dayKey: string): UnavailableEntry[] {
  const { [ABSENCES]: items, included } = fieldsOf(answer);
  if (!Array.isArray(items)) return [];
  return items
    .flatMap((item) => entryOn(fieldsOf(item), fieldsOf(included), dayKey) ?? [])
    .sort(
      (one, other) =>
        Number(other.isPublicHoliday) - Number(one.isPublicHoliday) ||
        (one.label ?? '').localeCompare(other.label ?? ''),
    );
}

type Fields = Record<string, unknown>;

const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {});

function entryOn(item: Fields, included: Fields, dayKey: string): UnavailableEntry | null {
  const { id: eventId, type } = fieldsOf(item['event']);
  if (!isIdSet(eventId)) return null;
  const holidayEvent = type === HOLIDAYS;
  const holiday = holidayEvent ? recordOf(included, HOLIDAYS, eventId) : null;
  const record = holiday ?? recordOf(included, ABSENCES, eventId);
  const dates = fieldsOf(item['dates']);
  if (record?.['deleted'] || !(Object.hasOwn(dates, dayKey) || spans(record, dayKey))) return null;

  const { totalMinutes, totalUnavailableMinutes } = fieldsOf(dates[dayKey]);
  const typeName = holiday ? 'Time off' : typeNameOf(record, included);
  return {
    id: `unavailable-${textOf(type) ?? ABSENCES}-${eventId}`,
    eventId,
    isPublicHoliday: holiday !== null,
    typeName,
    label: unavailableLabel(typeName),
    description: descriptionOf(record),
    minutes: minutesOf(totalMinutes ?? totalUnavailableMinutes),
    allDay: holidayEvent || record?.['allDay'] === true,
    holidayEvent,
  };
}

function recordOf(included: Fields, kind: string, id: unknown): Fields | null {
  const records = fieldsOf(included[kind]);
  const record = isIdSet(id) && Object.hasOwn(records, id) ? records[id] : null;
  return isRecord(record) ? record : null;
}

function spans(record: Fields | null, dayKey: string): boolean {
  const [start, end] = [textOf(record?.['startDate']), textOf(record?.['endDate'])];
  return Boolean(start && end && start.slice(0, 10) <= dayKey && dayKey <= end.slice(0, 10));
}

const typeNameOf = (record: Fields | null, included: Fields): string | null =>
  textOf(recordOf(included, 'eventTypes', fieldsOf(record?.['type'])['id'])?.['name']);

function descriptionOf(record: Fields | null): string | null {
  const description = textOf(record?.['description']);
  const group = textOf(record?.['holidayGroupName']);
  return description && group ? `${group} - ${description}` : description;
}

const textOf = (value: unknown): string | null =>
  typeof value === 'string' && value ? value : null;

const minutesOf = (value: unknown): number => Math.max(0, Number(value) || 0);

export function summarizeUnavailableDay(entries: readonly UnavailableEntry[]): UnavailableDay {
  const labels = entries.map(({ isPublicHoliday, holidayEvent, label }) =>
    isPublicHoliday || holidayEvent ? 'Public holiday' : label || UNKNOWN_LABEL,
  );
  return {
    minutes: entries.reduce((sum, { minutes }) => sum + Math.max(0, minutes), 0),
    allDay: entries.some(({ allDay }) => allDay),
    labels: [...new Set(labels)],
  };
}

/** By day key; days without time off are left out. */
export function unavailableDaysFrom(
  answer: unknown,
  dayKeys: readonly string[],
): Record<string, UnavailableDay> {
  const days = dayKeys.map((key) => [key, unavailableTimesOn(answer, key)] as const);
  return Object.fromEntries(
    days.flatMap(([key, entries]) =>
      entries.length ? [[key, summarizeUnavailableDay(entries)]] : [],
    ),
  );
}

export function isFullDayOff(
  day: UnavailableDay | null | undefined,
  dailyTargetMinutes: unknown,
): boolean {
  if (!day) return false;
  const target = minutesOf(dailyTargetMinutes);
  return day.allDay || (target > 0 && day.minutes >= target);
}

export function reducedDailyTarget(
  dailyTargetMinutes: unknown,
  day: UnavailableDay | null | undefined,
): number {
  const target = minutesOf(dailyTargetMinutes);
  if (!day) return target;
  return isFullDayOff(day, target) ? 0 : Math.max(0, target - day.minutes);
}
