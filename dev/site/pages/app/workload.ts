import type { SiteReply } from '../../routes';
import { addDays } from '../../world/local-time';
import type { Person, Task } from '../../world/records';
import { html, type Markup } from '../html';
import { appPage } from './frame';
import { personLine } from './parts';
import { isVisible, type Visit } from './visit';
import { chosenDay, weekLinks, weekOf } from './week';
import { dayText, durationText } from './words';

const DAY_MINUTES = 480;

/** Estimates of open tasks, spread over the working days of each task. */
export function workloadPage(visit: Visit): SiteReply {
  const { installation } = visit;
  const first = weekOf(chosenDay(visit));
  const next = weekOf(addDays(first[0] ?? '', 7));
  const days = [...first.slice(0, 5), ...next.slice(0, 5)];
  const people = installation.people.where((person) => !person.isClientUser);
  const tasks = installation.tasks.where(
    (task) =>
      task.status === 'new' &&
      task.estimateMinutes > 0 &&
      task.dueDate !== undefined &&
      isVisible(visit, task.projectId),
  );
  return appPage(visit, {
    title: ['Workload', 'Planning'],
    place: 'Workload',
    crumbs: [{ name: 'Workload', path: '/app/planning/workload' }],
    content: html` <div class="heading">
        <div>
          <h1>Workload</h1>
          <p>Estimated work for each day</p>
        </div>
        ${weekLinks('/app/planning/workload', first)}
      </div>
      <div class="card scroll">
        <table class="load">
          <thead>
            <tr>
              <th>Person</th>
              ${days.map(
                (day) =>
                  html`<th>
                    ${dayText(day, visit.person, { weekday: 'short', month: undefined })}
                  </th>`,
              )}
            </tr>
          </thead>
          <tbody>
            ${people.map((person) => personRow(person, tasks, days))}
          </tbody>
        </table>
      </div>`,
  });
}

function personRow(person: Person, tasks: Task[], days: string[]): Markup {
  const mine = tasks.filter(({ assigneeIds }) => assigneeIds.includes(person.id));
  return html`<tr>
    <td><a href="/app/people/${person.id}">${personLine(person)}</a></td>
    ${days.map((day) => {
      const minutes = mine.reduce((sum, task) => sum + shareOf(task, day), 0);
      const level =
        minutes > DAY_MINUTES
          ? 'over'
          : minutes > DAY_MINUTES * 0.8
            ? 'full'
            : minutes
              ? 'some'
              : '';
      return html`<td>
        <span class="cell numbers ${level}">${minutes ? durationText(minutes) : '0'}</span>
      </td>`;
    })}
  </tr>`;
}

function shareOf({ startDate, dueDate = '', estimateMinutes }: Task, day: string): number {
  const from = startDate && startDate <= dueDate ? startDate : dueDate;
  if (day < from || day > dueDate) return 0;
  const length = (Date.parse(dueDate) - Date.parse(from)) / 86_400_000 + 1;
  return Math.round(estimateMinutes / length);
}
