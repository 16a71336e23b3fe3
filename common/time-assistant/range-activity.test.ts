import { describe, expect, it } from 'vitest';

import { buildActivityFilter, datesInRange, sessionsInRange } from './range-activity';
import type { ActivitySession } from './records/activity';

const at = (time: string): number => new Date(time).getTime();

const session = (
  appName: string,
  windowTitle = '',
  [from, to] = ['2026-03-10T09:00', '2026-03-10T10:00'],
): ActivitySession => ({
  id: `${appName}-${from}`,
  startTime: at(from ?? ''),
  endTime: at(to ?? ''),
  duration: at(to ?? '') - at(from ?? ''),
  appName,
  appId: appName.toLowerCase(),
  windowTitle,
  urlBucket: 'example.com',
  pid: null,
  date: '2026-03-10',
  accountUuid: null,
  rawEventIds: [],
  contextKey: '',
  isTentative: false,
  significance: 0.5,
  splitFromId: null,
  continuityId: null,
  crossesMidnight: false,
});

it('reads both days of a night, cut to its hours', () => {
  const night = { startMs: at('2026-03-10T23:00'), endMs: at('2026-03-11T01:00') };
  expect(datesInRange(night)).toEqual(['2026-03-10', '2026-03-11']);
  expect(datesInRange({ ...night, endMs: at('2026-03-11T00:00') })).toEqual(['2026-03-10']);

  const late = session('Code', '', ['2026-03-11T00:10', '2026-03-11T02:00']);
  const early = session('Mail', '', ['2026-03-10T22:00', '2026-03-10T23:30']);
  const found = sessionsInRange([late, early, early, session('Slack')], night);
  expect(found.map(({ appName, duration }) => [appName, duration / 60_000])).toEqual([
    ['Mail', 30],
    ['Code', 50],
  ]);
});

describe('what was recorded before a rule was made', () => {
  const filter = buildActivityFilter(
    {
      timeAssistantExcludedApps: ['Spotify'],
      timeAssistantPrivateApps: ['Signal', 'Teams'],
      timeAssistantBlockedApps: ['Diary'],
      timeAssistantBlockedSites: ['mybank.com'],
      timeAssistantSkipPrivateWindows: false,
    },
    { excludedApps: ['explorer'] },
  );

  it.each([
    { told: session('Code', 'a.ts'), title: 'a.ts' },
    { told: session('Microsoft Teams', 'Chat with the boss'), title: '' },
    { told: session('spotify.exe', 'A song'), title: null },
    { told: session('Explorer', 'Documents'), title: null },
    { told: session('Diary', 'Dear diary'), title: null },
    { told: session('Google Chrome', 'MyBank – Accounts'), title: null },
    { told: session('Signal', 'Mum'), title: '' },
    { told: session('Google Chrome', 'Gifts - Google Chrome (Incognito)'), title: '' },
    { told: session(' ', 'Nameless'), title: null },
  ])('$told.appName, “$told.windowTitle”: $title', ({ told, title }) => {
    expect(filter(told)?.windowTitle ?? null).toBe(title);
    if (title === '') expect(filter(told)?.urlBucket).toBeNull();
  });
});
