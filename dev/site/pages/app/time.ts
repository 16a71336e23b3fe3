import type { SiteReply } from '../../routes';
import { localDay } from '../../world/local-time';
import type { TimeLog } from '../../world/records';
import { html } from '../html';
import { appPage } from './frame';
import { timersCard } from './home';
import { card } from './parts';
import { logRows, logTimeForm } from './time-logs';
import { todayOf, type Visit } from './visit';
import { chosenDay, weekLinks, weekOf } from './week';
import { dayText, durationText, nearDayText } from './words';

export function timePage(visit: Visit): SiteReply {
  const { installation, person } = visit;
  const days = weekOf(chosenDay(visit));
  const byDay = new Map<string, TimeLog[]>(days.map((day) => [day, []]));
  for (const log of installation.timeLogs.where((one) => one.userId === person.id)) {
    if (!log.deletedAt) byDay.get(localDay(log.timeLogged, person.timeZone))?.push(log);
  }
  const filled = [...byDay].filter(([, logs]) => logs.length > 0).reverse();
  const minutes = (logs: TimeLog[]): number => logs.reduce((sum, log) => sum + log.minutes, 0);
  return appPage(visit, {
    title: ['Time'],
    place: 'Time',
    crumbs: [{ name: 'Time', path: '/app/time' }],
    content: html`<div class="heading">
        <div>
          <h1 class="numbers">${durationText(minutes([...byDay.values()].flat()))}</h1>
          <p>${dayText(days[0] ?? '', person)} to ${dayText(days[6] ?? '', person)}</p>
        </div>
        ${weekLinks('/app/time', days)}
      </div>
      <div class="columns">
        <div class="stack">
          ${filled.map(([day, logs]) =>
            card(
              nearDayText(day, todayOf(visit), person),
              logRows(
                visit,
                logs.toSorted((a, b) => a.timeLogged.localeCompare(b.timeLogged)),
              ),
              html`<span class="numbers soft" style="padding-right:8px"
                >${durationText(minutes(logs))}</span
              >`,
            ),
          )}
          ${!filled.length && html`<p class="empty card">No time in this week.</p>`}
        </div>
        <div class="stack">${card('Log time', logTimeForm(visit))}${timersCard(visit)}</div>
      </div>`,
  });
}
