import type { SiteReply } from '../../routes';
import { addDays, localDay, localMinutes } from '../../world/local-time';
import type { CalendarEvent } from '../../world/records';
import { html, type Markup } from '../html';
import { EVENT_COLORS, eventCard, eventTitle, isDeclinedBy } from './calendar-event';
import { placeSideBySide } from './day-columns';
import { appPage } from './frame';
import { todayOf, type Visit } from './visit';
import { chosenDay, weekLinks, weekOf } from './week';
import { dayText, hourText, timeText } from './words';

const HOUR_PIXELS = 48;
/** Hours that are always shown; early and late events add theirs. */
const WORK_HOURS = { first: 7, last: 20 };

interface Span {
  event: CalendarEvent;
  day: string;
  /** Minutes of its day. */
  from: number;
  to: number;
}

export function calendarPage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const days = weekOf(chosenDay(visit));
  const today = todayOf(visit);
  const mine = new Set(
    installation.calendars.where(({ userId }) => userId === person.id).map(({ id }) => id),
  );
  const events = installation.events.where(
    (event) => event.status !== 'deleted' && mine.has(event.calendarId),
  );
  const spans = events
    .filter((event) => !event.allDay)
    .map((event) => spanOf(event, person.timeZone))
    .filter(({ day }) => days.includes(day));
  const first = Math.min(WORK_HOURS.first, ...spans.map(({ from }) => Math.floor(from / 60)));
  const last = Math.max(WORK_HOURS.last, ...spans.map(({ to }) => Math.ceil(to / 60)));
  const hours = Array.from({ length: last - first }, (_, index) => first + index);
  const pixelsTo = (minutes: number): number => ((minutes - first * 60) / 60) * HOUR_PIXELS;
  const now = localMinutes(visit.world.now(), person.timeZone);
  return appPage(visit, {
    title: ['Calendar'],
    place: 'Calendar',
    crumbs: [{ name: 'Calendar', path: '/app/calendar' }],
    content: html`<div class="heading">
        <h1>
          ${dayText(days[0] ?? '', person, { month: 'long' })} to
          ${dayText(days[6] ?? '', person, { month: 'long' })}
        </h1>
        ${weekLinks('/app/calendar', days)}
      </div>
      <div class="card week" style="--days:7;--hours:${hours.length}">
        <div class="corner"></div>
        ${days.map(
          (day) =>
            html`<div class="day ${day === today && 'today'}">
              ${dayText(day, person, { weekday: 'short', day: undefined, month: undefined })}<b
                >${Number(day.slice(8))}</b
              >
            </div>`,
        )}
        <div class="corner"></div>
        ${days.map((day) => html`<div class="whole-day">${wholeDay(visit, events, day)}</div>`)}
        <div class="hours">
          ${hours.map(
            (hour, index) =>
              html`<span style="top:${index * HOUR_PIXELS}px">${hourText(hour, person)}</span>`,
          )}
        </div>
        ${days.map(
          (day) =>
            html`<div class="lane">
              ${day === today && html`<i class="now" style="top:${pixelsTo(now)}px"></i>`}
              ${timed(
                visit,
                spans.filter((span) => span.day === day),
                pixelsTo,
              )}
            </div>`,
        )}
      </div>`,
  });
}

/** Short events are drawn long enough for their title, and late ones end with their day. */
function spanOf(event: CalendarEvent, zone: string): Span {
  const from = localMinutes(event.start, zone);
  const minutes = (Date.parse(event.end) - Date.parse(event.start)) / 60_000;
  const to = Math.min(1440, from + Math.max(25, minutes));
  return { event, day: localDay(event.start, zone), from, to };
}

function wholeDay({ installation, person }: Visit, events: CalendarEvent[], day: string): Markup[] {
  const daysOff = installation.daysOff.where(
    (off) =>
      !off.deleted &&
      (off.userId ?? person.id) === person.id &&
      off.startDate <= day &&
      day <= off.endDate,
  );
  const allDay = events.filter(
    (event) =>
      event.allDay && event.start.slice(0, 10) <= day && day <= addDays(event.end.slice(0, 10), -1),
  );
  return [
    ...daysOff.map(
      (off) => html`<div class="event" style="--event:#1f8a4c">${off.description}</div>`,
    ),
    ...allDay.map((event) => html`<div class="event" style="--event:#4461d7">${event.title}</div>`),
  ];
}

function timed(visit: Visit, spans: Span[], pixelsTo: (minutes: number) => number): Markup[] {
  const { installation, person } = visit;
  return placeSideBySide(spans).map(({ item: { event, from, to }, column, columns }) => {
    const calendar = installation.calendars.get(event.calendarId);
    const place = [
      `--event:${EVENT_COLORS[calendar?.type ?? 'google']}`,
      `top:${pixelsTo(from)}px`,
      `height:${pixelsTo(to) - pixelsTo(from) - 2}px`,
      `left:${(column / columns) * 100}%`,
      `width:${100 / columns}%`,
    ].join(';');
    return html`<button
        class="event ${isDeclinedBy(event, person) && 'declined'}"
        style="${place}"
        popovertarget="event-${event.id}"
      >
        <strong>${eventTitle(visit, event)}</strong
        >${to - from >= 45 && timeText(event.start, person)}
      </button>
      ${eventCard(visit, event)}`;
  });
}
