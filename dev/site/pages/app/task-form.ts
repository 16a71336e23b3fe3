import { refused } from '../../api/answers';
import type { SiteReply } from '../../routes';
import { readDay } from '../../world/local-time';
import type { Priority, Task } from '../../world/records';
import { formFields } from '../document';
import { html, type Markup } from '../html';
import { appPage } from './frame';
import { deleteButton, taskPath } from './parts';
import { fullName } from './people-looks';
import { goTo, type Visit } from './visit';

export const PRIORITY_NAMES: Record<Priority, string> = {
  '': 'None',
  low: 'Low',
  medium: 'Medium',
  high: 'High',
};

export function editTaskPage(visit: Visit, task: Task): SiteReply {
  const { installation } = visit;
  const people = installation.people.all();
  const option = (value: string | number, name: string, isChosen: boolean): Markup =>
    html`<option value="${value}" ${isChosen && html`selected`}>${name}</option>`;
  return appPage(visit, {
    title: ['Edit task', task.name],
    place: 'Projects',
    crumbs: [{ name: task.name, path: taskPath(task) }],
    content: html`<h1>Edit task</h1>
      <form
        class="form"
        method="post"
        action="/app/changes/tasks/${task.id}/edit"
        data-done="Saved"
      >
        <label class="field"
          >Name<input class="input" name="name" value="${task.name}" required maxlength="255"
        /></label>
        <label class="field"
          >Description<textarea class="input" name="description" rows="7">
${task.description}</textarea>
        </label>
        <label class="field"
          >Assigned to<select class="input" name="assignee">
            ${option('', 'Anyone', !task.assigneeIds.length)}
            ${people.map((one) => option(one.id, fullName(one), one.id === task.assigneeIds[0]))}
          </select></label
        >
        <div class="pair">
          <label class="field"
            >Start<input class="input" type="date" name="startDate" value="${task.startDate}"
          /></label>
          <label class="field"
            >Due<input class="input" type="date" name="dueDate" value="${task.dueDate}"
          /></label>
        </div>
        <div class="pair">
          <label class="field"
            >Priority<select class="input" name="priority">
              ${Object.entries(PRIORITY_NAMES).map(([value, name]) =>
                option(value, name, value === task.priority),
              )}
            </select></label
          >
          <label class="field"
            >Estimate in minutes<input
              class="input"
              type="number"
              min="0"
              name="estimateMinutes"
              value="${task.estimateMinutes}"
          /></label>
        </div>
        <div class="buttons">
          <button class="button primary">Save</button>
          <a class="button plain" href="${taskPath(task)}">Cancel</a>
        </div>
      </form>
      ${deleteButton('task', `/app/changes/tasks/${task.id}/delete`)}`,
  });
}

export function saveTask(visit: Visit, task: Task): SiteReply {
  const { world, installation, person, body } = visit;
  const form = formFields(body);
  const name = form.get('name')?.trim();
  if (!name) return refused(422, 'A task needs a name');
  const priority = form.get('priority') ?? '';
  const first = Number(form.get('assignee')) || undefined;
  // The form shows one person; a change of it leaves the others in place.
  const others = task.assigneeIds.slice(1).filter((id) => id !== first);
  world.tasks.edit(
    installation,
    task,
    {
      name,
      description: (form.get('description') ?? '').replaceAll('\r\n', '\n'),
      assigneeIds: first ? [first, ...others] : [],
      startDate: readDay(form.get('startDate')),
      dueDate: readDay(form.get('dueDate')),
      priority: priority in PRIORITY_NAMES ? (priority as Priority) : task.priority,
      estimateMinutes: Math.max(0, Number(form.get('estimateMinutes')) || 0),
    },
    person,
  );
  return goTo(taskPath(task));
}

export function deleteTask({ world, installation, person }: Visit, task: Task): SiteReply {
  if (person.isClientUser) return refused(403, 'You are not allowed to delete tasks');
  world.tasks.remove(installation, task, person);
  return goTo(`/app/projects/${task.projectId}/tasks`);
}
