import { expect, it } from 'vitest';
import { byOwnClock, clockDifference } from './service-clock';

const START = Date.parse('2027-03-04T10:00:00Z');

it.each([1500, 600_000, -600_000])(
  'keeps two starts in order when this clock is %i ms ahead, whenever in a second the service answers',
  (ahead) => {
    const starts = [900, 2000].map((instant) => {
      const there = new Date(START + instant);
      const headers = new Headers({ date: there.toUTCString() });
      const now = there.getTime() + ahead;
      const timer = { id: 7, running: true, duration: 0, lastStartedAt: there.toISOString() };
      const told = byOwnClock(timer, clockDifference({ headers }, now, now));
      return Date.parse(told.lastStartedAt ?? '');
    });
    expect(starts[1]).toBe((starts[0] ?? 0) + 1100);
  },
);
