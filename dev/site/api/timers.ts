import type { SiteReply, SiteRoute } from '../routes';
import type { Timer } from '../world/records';
import { DONE, notFound, refused } from './answers';
import { idOf, idsOf, sent, textOf } from './queries';
import { api, type ApiRequest } from './routing';

export const timerRoutes: SiteRoute[] = [
  api('GET', '/projects/api/v3/me/timers.json', ({ installation, person }) => ({
    body: {
      timers: installation.timers
        .where((timer) => timer.userId === person.id && !timer.endDatetime)
        .map(timerShape),
      meta: { page: { hasMore: false } },
    },
  })),
  api('POST', '/projects/api/v3/me/timers.json', createTimer),
  api('GET', '/projects/api/v3/timers/:id.json', (request) =>
    withTimer(request, (timer) => ({ body: { timer: timerShape(timer) } })),
  ),
  api('PUT', '/projects/api/v3/me/timers/:id/resume.json', (request) =>
    withTimer(request, (timer) => {
      request.world.timers.resume(request.installation, timer);
      return { body: { timer: timerShape(timer) } };
    }),
  ),
  api('PUT', '/projects/api/v3/me/timers/:id/pause.json', (request) =>
    withTimer(request, (timer) => {
      request.world.timers.pause(request.installation, timer);
      return { body: { timer: timerShape(timer) } };
    }),
  ),
  api('PUT', '/projects/api/v3/me/timers/:id.json', (request) =>
    withTimer(request, (timer) => {
      const { description, tags, seconds } = sent(request, 'timer');
      request.world.timers.edit(request.installation, timer, {
        ...(description !== undefined && { description: textOf(description) }),
        ...(tags !== undefined && { tagIds: tagIdsOf(tags) }),
        ...(seconds !== undefined && { seconds: Math.max(0, Number(seconds) || 0) }),
      });
      return { body: { timer: timerShape(timer) } };
    }),
  ),
  api('DELETE', '/projects/api/v3/me/timers/:id.json', (request) =>
    withTimer(request, (timer) => {
      request.world.timers.remove(request.installation, timer);
      return DONE;
    }),
  ),
];

function withTimer(request: ApiRequest, answer: (timer: Timer) => SiteReply): SiteReply {
  const timer = request.installation.timers.get(request.params.id);
  return timer?.userId === request.person.id ? answer(timer) : notFound('Timer');
}

function createTimer(request: ApiRequest): SiteReply {
  const { world, installation, person } = request;
  const fields = sent(request, 'timer');
  const taskId = idOf(fields.taskId);
  const projectId = idOf(fields.projectId);
  const task = installation.tasks.get(taskId);
  if (taskId && (!task || task.status === 'deleted')) return notFound('Task');
  if (projectId && !installation.projects.get(projectId)) return notFound('Project');
  if (taskId && world.timers.timerForTask(installation, person, taskId)) {
    const reason = 'A timer already exists for this task';
    return { ...refused(409, reason), reason };
  }
  const timer = world.timers.create(installation, person, {
    taskId,
    projectId: task?.projectId ?? projectId,
    description: textOf(fields.description),
  });
  return { status: 201, headers: { id: String(timer.id) }, body: { timer: timerShape(timer) } };
}

/** Tags come as ids or as records. */
function tagIdsOf(tags: unknown): number[] {
  if (!Array.isArray(tags)) return idsOf(tags);
  return idsOf(tags.map((tag: unknown) => (isTag(tag) ? tag.id : tag)));
}

function isTag(value: unknown): value is { id: unknown } {
  return typeof value === 'object' && value !== null && 'id' in value;
}

function timerShape(timer: Timer): object {
  return {
    id: timer.id,
    userId: timer.userId,
    projectId: timer.projectId ?? null,
    taskId: timer.taskId ?? null,
    description: timer.description,
    tags: timer.tagIds.map((id) => ({ id, type: 'tags' })),
    running: timer.running,
    lastStartedAt: timer.lastStartedAt,
    duration: timer.duration,
    intervals: timer.intervals,
    ...(timer.endDatetime && { endDatetime: timer.endDatetime }),
  };
}
