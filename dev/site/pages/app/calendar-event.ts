import type { CalendarEvent, CalendarType, Person } from '../../world/records';
import { html, type Markup } from '../html';
import { personLine, taskPath } from './parts';
import type { Visit } from './visit';
import { durationText, timeText } from './words';

export const EVENT_COLORS: Record<CalendarType, string> = {
  google: '#4461d7',
  outlook: '#0e7490',
  blocked_time: '#a1560a',
};

const ANSWERS = { accepted: '', declined: 'declined', tentative: 'maybe', '': 'no answer yet' };

/** Time blocks have no title of their own: they are called after their work. */
export function eventTitle({ installation }: Visit, event: CalendarEvent): string {
  const task = installation.tasks.get(event.taskId);
  const project = installation.projects.get(event.projectId);
  return event.title || (task?.name ?? project?.name ?? 'Blocked time');
}

export function isDeclinedBy({ attendees }: CalendarEvent, person: Person): boolean {
  return attendees.some(({ userId, status }) => userId === person.id && status === 'declined');
}

/** What a click on an event shows beside it. */
export function eventCard(visit: Visit, event: CalendarEvent): Markup {
  const { installation, person } = visit;
  const project = installation.projects.get(event.projectId);
  const task = installation.tasks.get(event.taskId);
  const log = installation.timeLogs.get(event.timeLogId);
  const guests = event.attendees.flatMap(({ userId, status }) => {
    const guest = installation.people.get(userId);
    return guest ? [{ guest, answer: ANSWERS[status] }] : [];
  });
  return html`<div class="event-card" id="event-${event.id}" popover>
    <h2>${eventTitle(visit, event)}</h2>
    <p class="soft small">
      ${timeText(event.start, person)} to
      ${timeText(event.end, person)}${event.location && `, ${event.location}`}
    </p>
    ${
      event.videoCallLink &&
      html`<p><a href="${event.videoCallLink}" target="_blank">Join the video call</a></p>`
    }
    ${
      task && task.status !== 'deleted'
        ? html`<p><a href="${taskPath(task)}">Open the task</a></p>`
        : project && html`<p><a href="/app/projects/${project.id}">${project.name}</a></p>`
    }
    ${log && html`<p class="small soft">${durationText(log.minutes)} logged</p>`}
    ${
      guests.length > 0 &&
      html`<ul class="stack" style="gap:6px">
        ${guests.map(
          ({ guest, answer }) =>
            html`<li class="small">
              ${personLine(guest)} ${answer && html`<span class="faint">${answer}</span>`}
            </li>`,
        )}
      </ul>`
    }
  </div>`;
}
