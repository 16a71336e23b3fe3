import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { checkLogTargets } from './check-log-targets';
import type { ReadService } from './target-reads';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A service with completed tasks alone, which may be slow to tell the rights on them. */
function service({ rightsAfterMs = 0, failsForId = '' } = {}) {
  const asked: string[][] = [];
  const read = async (_path: string, { ids = '', include }: Record<string, string>) => {
    const wanted = ids.split(',');
    asked.push(wanted);
    if (wanted.includes(failsForId)) throw new Error('HTTP 503');
    if (include !== 'projects') await new Promise((done) => setTimeout(done, rightsAfterMs));
    const tasks = wanted.map((id) => ({ id, status: 'Completed', canLogTime: false }));
    return { tasks };
  };
  return { asked, read: read as ReadService };
}

const codesOf = async (check: ReturnType<typeof checkLogTargets>) =>
  (await check).problems.map((problem) => problem?.code);

it.each([
  [2400, 'task-no-permission'],
  [2600, 'task-completed'],
])('waits for slow answers, but not for long: %i ms', async (rightsAfterMs, code) => {
  const check = checkLogTargets([{ taskId: 5 }], service({ rightsAfterMs }).read);
  await vi.advanceTimersByTimeAsync(2500);
  expect(await codesOf(check)).toEqual([code]);
});

it('asks for long lists in pages, and calls nothing missing when one of them fails', async () => {
  const targets = Array.from({ length: 260 }, (_, index) => ({ taskId: index + 1 }));
  const whole = service();
  const codes = codesOf(checkLogTargets(targets, whole.read));
  await vi.runAllTimersAsync();
  expect(new Set(await codes)).toEqual(new Set(['task-no-permission']));
  expect(whole.asked.map(({ length }) => length)).toEqual([250, 10, 250, 10]);

  const result = checkLogTargets(targets, service({ failsForId: '260' }).read);
  await vi.runAllTimersAsync();
  expect(await result).toMatchObject({ checked: false, lookup: { tasks: null, asked: 4 } });
  expect(new Set(await codesOf(result))).toEqual(new Set([undefined]));
});

it('keeps the rights that one read told when another names the project too', async () => {
  const read = async (path: string) => {
    if (path.endsWith('/projects.json')) {
      return { projects: [{ id: 7 }], meta: { permissions: { 7: { addTime: false } } } };
    }
    await new Promise((done) => setTimeout(done, 100));
    return {
      tasks: [{ id: 5, projectId: 7 }],
      included: { projects: { 7: { status: 'active' } } },
    };
  };
  const codes = codesOf(checkLogTargets([{ taskId: 5 }, { projectId: 7 }], read as ReadService));
  await vi.runAllTimersAsync();
  expect(await codes).toEqual([undefined, 'no-permission']);
});
