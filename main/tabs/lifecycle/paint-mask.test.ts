import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openTestWindow } from './testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('covers the active tab after the window was hidden, until it paints or 1.8 seconds have passed', async () => {
  const { parts, told } = openTestWindow();
  let paint = (): void => {};
  parts.visibility.waitForPaintFrame = () => new Promise((resolve) => (paint = resolve));
  await parts.creation.createTab('tab', 'https://acme.lumivane.example/');
  await parts.activation.switchTab('tab');
  const covers = (): string[] =>
    told().flatMap(([channel]) => /^tab-reloading-(.*)/.exec(channel)?.[1] ?? []);
  const place = (): number | undefined => parts.activeView?.view.getBounds().x;
  const hideAndShow = (): void => {
    parts.state.windowWasSuspended = true;
    parts.visibility.onWindowRevealed('window-show');
  };

  hideAndShow();
  expect(covers()).toEqual(['start']);
  expect(place()).toBeLessThan(0);
  paint();
  await vi.advanceTimersByTimeAsync(0);
  expect(covers()).toEqual(['start', 'end']);
  expect(place()).toBe(0);

  hideAndShow();
  await vi.advanceTimersByTimeAsync(1799);
  expect(place()).toBeLessThan(0);
  await vi.advanceTimersByTimeAsync(1);
  expect(place()).toBe(0);
});
