import type { ActivitySession } from '@common/time-assistant/records/activity';
import { beforeEach, expect, it } from 'vitest';
import { useTimelineGeometry } from '../useTimelineGeometry';
import { summariseApps } from './app-summary';
import { placeBesideEachOther } from './beside-each-other';
import { bandsOfGaps } from './gap-bands';
import { useActivitySegments } from './useActivitySegments';
import { useTimelineColumns } from './useTimelineColumns';

const DAY = '2027-01-05';
const at = (time: string): number => new Date(`${DAY}T${time}`).getTime();
const MINUTE = 60_000;

const session = (appId: string, minutes: number, start = '09:00') =>
  ({
    id: `${appId}-${start}`,
    appId,
    appName: appId,
    windowTitle: 'Plan',
    startTime: at(start),
    endTime: at(start) + minutes * MINUTE,
    duration: minutes * MINUTE,
  }) as ActivitySession;

const geometry = useTimelineGeometry({
  selectedDate: () => DAY,
  workBlocks: () => [],
  calendarEvents: () => [],
});

beforeEach(() => localStorage.clear());

it.each([
  ['apart', ['09:00-10:00', '11:00-12:00'], ['0/100', '0/100']],
  ['touching', ['09:00-10:00', '10:00-11:00'], ['0/100', '0/100']],
  [
    'overlapping, and one after',
    ['09:00-10:00', '09:30-10:30', '11:00-12:00'],
    ['0/50', '50/50', '0/100'],
  ],
  ['a chain', ['09:00-10:00', '09:30-11:00', '10:30-12:00'], ['0/50', '50/50', '0/50']],
])('places cards that are %s', (_, spans, expected) => {
  const placed = placeBesideEachOther(spans, (span) => {
    const [start = '', end = ''] = span.split('-');
    return geometry.cardBox({ startTime: at(start), duration: at(end) - at(start) });
  });
  expect(placed.map((card) => `${card.leftPercent}/${card.widthPercent}`)).toEqual(expected);
});

it('draws sessions as high as they are long, but never too low to be seen', () => {
  const sessions = [session('a', 20), session('a', 13), session('a', 5 / 60)];
  const { activitySegments } = useActivitySegments(() => sessions, geometry);
  expect(activitySegments.value.map(({ height, isMicro }) => [height, isMicro])).toEqual([
    [40, false],
    [26, true],
    [4, true],
  ]);
  expect(activitySegments.value[2]?.tooltip).toMatchObject({ title: 'Plan', duration: '5s' });
});

it('draws gaps from three minutes on, unless a work block spans them', () => {
  const gap = (start: string, minutes: number) => ({
    startTime: at(start),
    endTime: at(start) + minutes * MINUTE,
    duration: minutes * MINUTE,
    reason: 'no_data' as const,
  });
  const gaps = [gap('09:00', 3), gap('10:00', 2.9), gap('12:10', 10)];
  const lunch = { startTime: at('12:00'), endTime: at('13:00') };
  const bands = bandsOfGaps(gaps, [lunch], geometry);
  expect(bands).toEqual([{ top: geometry.tsToY(at('09:00')), height: 6, duration: 3 * MINUTE }]);
});

it('lists apps by their time, with a colour of their own or of their place', () => {
  const sessions = [session('mail', 5), session('code', 20), session('mail', 10, '10:00')];
  const icon = 'x'.repeat(501);
  const apps = summariseApps(sessions, {
    code: { icon: 'short', dominantColor: null },
    mail: { icon, dominantColor: '#123456' },
  });
  expect(apps.map((app) => [app.appId, app.icon, app.color])).toEqual([
    ['code', null, '#4461D7'],
    ['mail', icon, '#123456'],
  ]);
});

it.each([
  ['nothing', {}, 1, '100px 128px 380px 280px minmax(200px, 1fr)'],
  ['ten apps', {}, 10, '100px 320px 380px 280px minmax(200px, 1fr)'],
  [
    'own widths',
    { stripWidth: '90', appsWidth: '1000', calendarWidth: '0' },
    1,
    '100px 90px 1000px 280px minmax(200px, 1fr)',
  ],
  [
    'unreadable ones',
    { appsWidth: 'wide', calendarWidth: '-5' },
    1,
    '100px 128px 380px 280px minmax(200px, 1fr)',
  ],
  [
    'collapsed ones',
    { appsExpanded: 'false', calendarExpanded: '0' },
    1,
    '100px 128px 40px 280px minmax(200px, 1fr)',
  ],
])('lays out the columns for %s', (_, stored, apps, expected) => {
  for (const [key, value] of Object.entries(stored)) {
    localStorage.setItem(`timeAssistant.${key}`, value);
  }
  const sessions = Array.from({ length: apps }, (__, index) => session(`${index}`, 1));
  const columns = useTimelineColumns({ sessions: () => sessions, gutterWidth: 100 });
  expect(columns.gridColumns.value).toBe(expected);
});

it('keeps the width that a column was dragged to', () => {
  const open = () => useTimelineColumns({ sessions: () => [], gutterWidth: 100 });
  open().onResizeStart('suggested', new MouseEvent('mousedown', { clientX: 800 }));
  window.dispatchEvent(new MouseEvent('mousemove', { clientX: 700 }));
  window.dispatchEvent(new MouseEvent('mouseup'));
  expect(open().suggestedWidth.value).toBe(500);
});
