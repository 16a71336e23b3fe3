import { expect, it } from 'vitest';
import type { ActivitySegment } from '../../timeline/records';
import { activityLanes, segmentAt } from './activity-lanes';

const segment = (id: string, appId: string, y: number, height: number, durationMs = height) =>
  ({ id, appId, y, height, durationMs }) as ActivitySegment;

it('orders lanes by time, and colours them as the apps’ icons', () => {
  const segments = [
    segment('1', 'slack', 0, 4),
    segment('2', 'visual-studio-code', 4, 9),
    segment('3', 'zoom', 13, 4),
  ];
  const icon = null;
  const lanes = activityLanes(segments, {
    'Visual Studio Code.exe': { icon, dominantColor: '#0065a9' },
    'Zoom Meetings': { icon, dominantColor: '#0b5cff' },
    Slack: { icon, dominantColor: null },
  });
  expect(lanes.map(({ appId, left, colour }) => [appId, left, colour])).toEqual([
    ['visual-studio-code', 3, '#0065a9'],
    ['slack', 35, '#E8913A'],
    ['zoom', 67, '#0b5cff'],
  ]);
});

it('finds the bar under the pointer', () => {
  const lanes = activityLanes(
    [
      segment('long', 'a', 0, 100),
      segment('inside', 'a', 20, 10),
      segment('thin', 'a', 150, 1),
      segment('other', 'b', 0, 5),
    ],
    {},
  );
  const found = (x: number, y: number) => segmentAt(lanes, x, y)?.segment.id;
  expect([found(10, 25), found(10, 60), found(10, 120), found(10, 151)]).toEqual([
    'inside',
    'long',
    undefined,
    'thin',
  ]);
  // Between the lanes, in the next one, and beyond the last.
  expect([found(30, 2), found(40, 2), found(70, 2)]).toEqual([undefined, 'other', undefined]);
});
