import type { SiteReply } from '../../routes';
import { addDays, localDay } from '../../world/local-time';
import type { CalendarEvent } from '../../world/records';
import { html, type Markup } from '../html';
import { placeSideBySide } from './day-columns';
import { appPage } from './frame';
import { chosenDay, weekLinks, weekOf } from './time';
import { todayOf, type Visit } from './visit';
import { dayText, timeText } from './words';

const FIRST_HOUR = 7;
const LAST_HOUR = 20;
const HOUR_PIXELS = 48;
const COLORS = { google: '#4461d7', outlook: '#0e7490', blocked_time: '#a1560a' };

export function calendarPage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const days = weekOf(chosenDay(visit));
  const today = todayOf(visit);
  const mine = installation.calendars.where(({ userId }) => userId === person.id);
  const events = installation.events.where(
    (event) => event.status !== 'deleted' && mine.some(({ id }) => id === event.calendarId),
  );
  const hours = Array.from({ length: LAST_HOUR - FIRST_HOUR }, (_, index) => FIRST_HOUR + index);
  return appPage(visit, {
    title: ['Calendar'],
    place: 'Calendar',
    crumbs: [{ name: 'Calendar', path: '/app/calendar' }],
    content: html` <div class="heading">
        <h1>
          ${dayText(days[0] ?? '', { month: 'long' })} to
          ${dayText(days[6] ?? '', { month: 'long' })}
        </h1>
        ${weekLinks('/app/calendar', days)}
      </div>
      <div class="card week" style="--days:7;--hours:${hours.length}">
        <div class="corner"></div>
        ${days.map(
          (day) =>
            html`<div class="day ${day === today && 'today'}">
              ${dayText(day, {
                weekday: 'short',
                day: undefined,
                month: undefined,
              })}<b>${Number(day.slice(8))}</b>
            </div>`,
        )}
        <div class="corner"></div>
        ${days.map((day) => html`<div class="whole-day">${wholeDay(visit, events, day)}</div>`)}
        <div class="hours">
          ${hours.map(
            (hour, index) => html`<span style="top:${index * HOUR_PIXELS}px">${hour}:00</span>`,
          )}
        </div>
        ${days.map(
          (day) =>
            html`<div class="lane">
              ${timed(
                visit,
                events.filter(
                  (event) => !event.allDay && localDay(event.start, person.timeZone) === day,
                ),
              )}
            </div>`,
        )}
      </div>`,
  });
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

function minuteOfDay(instant: string, zone: string): number {
  const [hour = 0, minute = 0] = timeText(instant, zone).split(':').map(Number);
  return hour * 60 + minute;
}

function timed({ installation, person }: Visit, events: CalendarEvent[]): Markup[] {
  const spans = events.map((event) => {
    const from = minuteOfDay(event.start, person.timeZone);
    const minutes = (Date.parse(event.end) - Date.parse(event.start)) / 60_000;
    return { event, from, to: from + Math.max(25, minutes) };
  });
  return placeSideBySide(spans).map(({ item: { event, from, to }, column, columns }) => {
    const calendar = installation.calendars.get(event.calendarId);
    const task = installation.tasks.get(event.taskId);
    const isDeclined = event.attendees.some(
      ({ userId, status }) => userId === person.id && status === 'declined',
    );
    const place = [
      `--event:${COLORS[calendar?.type ?? 'google']}`,
      `top:${((from - FIRST_HOUR * 60) / 60) * HOUR_PIXELS}px`,
      `height:${((to - from) / 60) * HOUR_PIXELS - 2}px`,
      `left:${(column / columns) * 100}%`,
      `width:${100 / columns}%`,
    ].join(';');
    return html`<div
      class="event ${isDeclined && 'declined'}"
      style="${place}"
      title="${timeText(event.start, person.timeZone)} ${event.title || task?.name}"
    >
      <strong>${event.title || task?.name || 'Blocked time'}</strong>${
        to - from >= 45 && timeText(event.start, person.timeZone)
      }
    </div>`;
  });
}
