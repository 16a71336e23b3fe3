import type { SiteReply, SiteRoute } from '../routes';
import { addDays } from '../world/local-time';
import type { DayOff } from '../world/records';
import { idOf, text } from './queries';
import { api, type ApiRequest } from './routing';

/** Approved days, absences and public holidays. */
export const dayOffRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/time/approvals/daily.json', (request) => {
    const { userId, from, to } = asked(request);
    const found = request.installation.approvals.where(
      (one) => one.userId === userId && one.date >= from && one.date <= to,
    );
    return {
      body: {
        approvalsByDate: Object.fromEntries(
          found.map(({ date, id, status }) => [date, { id, status }]),
        ),
      },
    };
  }),
  api('GET', '/projects/api/v3/timesheets/unavailabletimes.json', unavailableTimes),
];

function asked(request: ApiRequest): { userId: number; from: string; to: string } {
  return {
    userId: idOf(text(request, 'userId')) ?? request.person.id,
    from: text(request, 'startDate').slice(0, 10),
    to: text(request, 'endDate').slice(0, 10) || '9999-12-31',
  };
}

function unavailableTimes(request: ApiRequest): SiteReply {
  const { userId, from, to } = asked(request);
  const found = request.installation.daysOff.where(
    (one) =>
      !one.deleted &&
      (one.userId === undefined || one.userId === userId) &&
      one.startDate <= to &&
      one.endDate >= from,
  );
  const typeNames = [...new Set(found.map(({ typeName }) => typeName))];
  const included = {
    publicHolidays: {} as Record<number, object>,
    unavailableTimes: {} as Record<number, object>,
    eventTypes: Object.fromEntries(typeNames.map((name, index) => [index + 1, { name }])),
  };
  for (const day of found) {
    included[day.kind][day.id] = {
      id: day.id,
      deleted: day.deleted,
      startDate: day.startDate,
      endDate: day.endDate,
      type: { id: typeNames.indexOf(day.typeName) + 1, type: 'calendarEventTypes' },
      description: day.description,
      holidayGroupName: day.kind === 'publicHolidays' ? day.description : '',
      allDay: day.minutesADay >= 480,
    };
  }
  return {
    body: {
      unavailableTimes: found.map((day) => ({
        event: { id: day.id, type: day.kind },
        dates: Object.fromEntries(
          daysOf(day, from, to).map((date) => [date, { totalMinutes: day.minutesADay }]),
        ),
      })),
      included,
      meta: { page: { hasMore: false } },
    },
  };
}

function daysOf(day: DayOff, from: string, to: string): string[] {
  const days: string[] = [];
  let date = day.startDate > from ? day.startDate : from;
  for (; date <= day.endDate && date <= to; date = addDays(date, 1)) days.push(date);
  return days;
}
