import { describe, expect, it } from 'vitest';
import { siteScene } from '../test-scene';
import { ACME, BETA } from '../testing';
import type { Project, Task } from '../world/records';

const scene = siteScene();

describe('filters', () => {
  const PROJECTS = '/projects/api/v3/projects.json';
  const projectsWith = async (query: Record<string, string>): Promise<string[]> => {
    const { body } = await scene.nora.get(PROJECTS, { pageSize: 500, ...query });
    return (body as { projects: Project[] }).projects.map(({ name }) => name);
  };

  it.each([
    [{}, 'Winter Fair Stand', 'Old Brochure 2019'],
    [{ includeArchivedProjects: 'true' }, 'Old Brochure 2019', 'My tasks'],
    [{ onlyStarredProjects: 'true' }, 'Everyday Work', 'Legal Questions'],
    [{ onlyProjectsThatCanLogTime: 'true' }, 'Shared Inbox', 'Social Committee'],
    [{ onlyProjectsThatCanLogTime: 'true' }, 'Task Time Only', 'Board Papers'],
    [{ onlyProjectsThatCanAddTasks: 'true' }, 'Board Papers', 'Podcast Idea'],
    [{ searchTerm: 'room' }, 'Room Inspection', 'Everyday Work'],
  ])('of projects: %j keeps "%s" and drops "%s"', async (query, kept, dropped) => {
    const names = await projectsWith(query);
    expect(names).toContain(kept);
    expect(names).not.toContain(dropped);
  });

  it('show client users only the projects that they were added to', async () => {
    const omar = await scene.test.signedIn('omar.haddad@acme.example');
    const { body } = await omar.get(PROJECTS, { pageSize: 500 });
    const seen = (body as { projects: Project[] }).projects;
    const records = await scene.test.control.records(ACME, 'projects');
    const own = records.filter(({ memberIds }) => memberIds.includes(112));
    expect(seen.map(({ id }) => id).sort()).toEqual(own.map(({ id }) => id).sort());
    expect(seen.length).toBeGreaterThan(0);
    const foreign = records.find(({ name }) => name === 'Everyday Work');
    expect((await omar.get(`/projects/${foreign?.id}.json`)).status).toBe(404);
  });

  it.each([
    ['overdue', 'Answer the auditor', 'Confirm the venue'],
    ['within7', 'Confirm the venue', 'Answer the auditor'],
    ['active', 'Plan the week', 'Send the signed contract'],
    ['completed', 'Send the signed contract', 'Plan the week'],
  ])('of tasks: "%s" keeps "%s" and drops "%s"', async (filter, kept, dropped) => {
    const { body } = await scene.nora.get('/tasks.json', {
      filter,
      includeCompletedTasks: filter === 'completed' ? 1 : 0,
      pageSize: 2500,
      'responsible-party-ids': 101,
    });
    const items = (
      body as { 'todo-items': { content: string; 'responsible-party-ids': string }[] }
    )['todo-items'];
    const names = items.map(({ content }) => content);
    expect(names).toContain(kept);
    expect(names).not.toContain(dropped);
    expect(items.every((item) => item['responsible-party-ids'].split(',').includes('101'))).toBe(
      true,
    );
  });

  it('of time entries: person and days', async () => {
    const now = new Date();
    const { body } = await scene.nora.get('/projects/api/v3/time.json', {
      startDate: new Date(now.getTime() - 14 * 86_400_000).toISOString(),
      endDate: now.toISOString(),
      assignedToUserIds: 101,
      orderMode: 'desc',
      include: 'projects,projects.companies,tasks',
      pageSize: 250,
    });
    const { timelogs, included } = body as {
      timelogs: { userId: number; timeLogged: string; projectId: number }[];
      included: Record<string, Record<string, { name: string }>>;
    };
    expect(timelogs.length).toBeGreaterThan(20);
    expect(new Set(timelogs.map(({ userId }) => userId))).toEqual(new Set([101]));
    const instants = timelogs.map(({ timeLogged }) => timeLogged);
    expect(instants).toEqual([...instants].sort().reverse());
    expect((instants.at(-1) ?? '') >= new Date(now.getTime() - 14 * 86_400_000).toISOString()).toBe(
      true,
    );
    expect(timelogs.every(({ projectId }) => included.projects?.[projectId]?.name)).toBe(true);
    expect(Object.keys(included).sort()).toEqual(['companies', 'projects', 'tasks']);
  });
});

describe('paging', () => {
  it('reads every project once', async () => {
    await scene.test.control.addCase(BETA, '501 projects');
    const there = await scene.test.signedIn(undefined, BETA);
    const pages = await Promise.all(
      [1, 2].map((page) => there.get('/projects/api/v3/projects.json', { page, pageSize: 500 })),
    );
    const bodies = pages.map(
      ({ body }) => body as { projects: Project[]; meta: { page: { hasMore: boolean } } },
    );
    expect(bodies.map(({ meta }) => meta.page.hasMore)).toEqual([true, false]);
    const ids = bodies.flatMap(({ projects }) => projects.map(({ id }) => id));
    expect([ids.length, new Set(ids).size]).toEqual([501, 501]);
  });

  it.each([
    ['General tasks', 50, '1'],
    ['Annex', 51, '2'],
  ])('tells the pages of the list "%s" with %i tasks', async (name, count, pages) => {
    const lists = await scene.test.control.records(ACME, 'tasklists');
    const project = (await scene.test.control.records(ACME, 'projects')).find(
      (one) => one.name === 'Room Inspection',
    );
    const list = lists.find((one) => one.projectId === project?.id && one.name === name);
    const { headers } = await scene.nora.get(`/tasklists/${list?.id}/tasks.json`, { pageSize: 50 });
    expect(headers).toMatchObject({ 'x-pages': pages, 'x-records': String(count) });
  });

  it('follows the cursor of the people picker to its end', async () => {
    const tasks: Task[] = await scene.test.control.records(ACME, 'tasks');
    const found: string[] = [];
    let cursor = '';
    do {
      const { body } = await scene.nora.get('/projects/api/v3/assignees/available.json', {
        itemType: 'project',
        itemId: tasks[0]?.projectId ?? 0,
        include: 'users,teams',
        limit: 4,
        cursor,
      });
      const answer = body as {
        available: { id: number; type: string }[];
        included: Record<string, Record<string, object>>;
        meta: { nextCursor: string };
      };
      for (const { id, type } of answer.available) {
        expect(answer.included[type]?.[id]).toMatchObject({ id });
        found.push(`${type} ${id}`);
      }
      cursor = answer.meta.nextCursor;
    } while (cursor);
    expect(new Set(found).size).toBe(found.length);
    expect(found.length).toBeGreaterThan(10);
    expect(found).toContain('teams 11');
  });
});
