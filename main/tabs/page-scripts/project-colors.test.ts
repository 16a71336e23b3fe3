import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createTestParts } from '../testing';
import type { ProjectOnPage } from './project-color-script';
import { addSiteTab } from './testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("waits for a project's header, and forgets the colour elsewhere", async () => {
  const parts = createTestParts();
  const tab = addSiteTab(parts, 'tab', 'acme');
  const sent = vi.spyOn(parts, 'sendToRenderer');
  const colors = (): unknown[] =>
    sent.mock.calls.splice(0).map(([, payload]) => (payload as { color: string | null }).color);
  const read = vi.spyOn(tab.page, 'executeJavaScriptInIsolatedWorld');
  const show = (...answers: ProjectOnPage[]): void => {
    for (const answer of answers) read.mockResolvedValueOnce(answer);
    parts.projectColors.extractProjectColor('tab', tab);
  };
  const header = { isProjectPage: true, color: '#ff0010' };
  const noHeader = { isProjectPage: true, color: null };

  show(noHeader, noHeader, header);
  await vi.advanceTimersByTimeAsync(2999);
  expect(colors()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(colors()).toEqual(['#ff0010']);

  read.mockClear();
  show(noHeader, noHeader, noHeader, noHeader);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(read).toHaveBeenCalledTimes(4);
  expect(colors()).toEqual([]);

  show({ isProjectPage: false, color: null });
  await vi.advanceTimersByTimeAsync(0);
  expect(colors()).toEqual([null]);
});

it('tells of a reading that failed, but not of one that the next page cut off', async () => {
  const log = vi.fn();
  const parts = createTestParts({ context: { logger: { log } } });
  const tab = addSiteTab(parts, 'tab', 'acme');
  vi.spyOn(tab.page, 'executeJavaScriptInIsolatedWorld').mockRejectedValue(new Error('gone'));
  for (const navigating of [true, false]) {
    tab.navigating = navigating;
    parts.projectColors.extractProjectColor('tab', tab);
    await vi.advanceTimersByTimeAsync(0);
    expect(log).toHaveBeenCalledTimes(navigating ? 0 : 1);
  }
});
