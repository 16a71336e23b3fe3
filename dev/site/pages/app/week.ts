import { addDays } from '../../world/local-time';
import { html, type Markup } from '../html';
import { icon } from '../look/icons';
import { todayOf, type Visit } from './visit';

/** The week of a day, from Monday. */
export function weekOf(day: string): string[] {
  const weekday = new Date(`${day}T00:00:00Z`).getUTCDay();
  const monday = addDays(day, -((weekday + 6) % 7));
  return Array.from({ length: 7 }, (_, index) => addDays(monday, index));
}

/** Reads `?day=` of an address; today when there is none. */
export function chosenDay(visit: Visit): string {
  const wanted = visit.url.searchParams.get('day') ?? '';
  return Number.isNaN(Date.parse(`${wanted}T00:00:00Z`)) ? todayOf(visit) : wanted;
}

export function weekLinks(path: string, days: string[]): Markup {
  const [first = ''] = days;
  return html`<div class="buttons">
    <a class="button icon-only" href="${path}?day=${addDays(first, -7)}" aria-label="Earlier"
      >${icon('back', 16)}</a
    ><a class="button" href="${path}">Today</a>
    <a class="button icon-only" href="${path}?day=${addDays(first, 7)}" aria-label="Later"
      >${icon('chevron', 16)}</a
    >
  </div>`;
}
