import { WebContentsView, type WebContents } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { limitSteps, mayStepOut } from './page-steps';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** How many of a hundred steps a page may take. */
const flood = (page: WebContents): number =>
  Array.from({ length: 100 }, () => mayStepOut(page)).filter(Boolean).length;

function openPage(opener?: WebContents): WebContents {
  const page = new WebContentsView().webContents;
  limitSteps(page, opener);
  return page;
}

it('lets a page go a few steps by itself, and on when somebody uses it', () => {
  const page = openPage();
  const few = flood(page);
  expect(few).toBeLessThan(10);
  expect(flood(openPage(page))).toBe(0);
  page.emit('input-event', {}, { type: 'mouseMove' });
  expect(flood(page)).toBe(0);
  page.emit('input-event', {}, { type: 'mouseDown' });
  expect(flood(page)).toBe(few);
  vi.advanceTimersByTime(60_000);
  expect(flood(page)).toBe(few);
  expect(flood(openPage())).toBe(few);
});
