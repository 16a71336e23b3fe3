import { ApiError } from '@shared/api/api-error';
import { expect, it } from 'vitest';
import { activityCategoryColor, activityCategoryLabel } from './activity-categories';
import { cardPlaceStyle, cardSize } from './card-layout';
import { placeCardTooltip } from './card-tooltip-place';
import { emptyDayText, emptyListText } from './day-texts';
import { eventEditErrorText, localIsoWithOffset } from './event-edits';
import { cutAtWord, plainText } from './texts';

it.each([
  ['<p>Plan</p><p>the <b>week</b></p>', 'Plan the week'],
  ['one\ntwo', 'one\ntwo'],
  ['a < b', 'a < b'],
  ['R&amp;D&nbsp;&ndash; &#39;Q3&#39; &lt;draft&gt;', "R&D – 'Q3' &lt;draft>"],
])('reads %j as %j', (markup, text) => expect(plainText(markup)).toBe(text));

it.each([
  ['twelve chars', 'twelve chars'],
  ['twelve, characters', 'twelve...'],
  ['uncuttableword', 'uncuttablewo...'],
])('cuts %j to %j', (text, cut) => expect(cutAtWord(text, 12, '...')).toBe(cut));

it('writes an instant with this computer’s offset', () => {
  const instant = Date.parse('2027-01-05T09:30:00.250Z');
  const text = localIsoWithOffset(instant);
  expect(text).toMatch(/^\d{4}-\d\d-\d\dT\d\d:\d\d:00\.250[+-]\d\d:\d\d$/);
  expect(Date.parse(text)).toBe(instant);
});

it('says why an event can’t be changed', () => {
  const refused = (status: number, body = '') => new ApiError('refused', { status, body });
  expect([
    eventEditErrorText(refused(403, 'Timesheet Approved')),
    eventEditErrorText(refused(403)),
    eventEditErrorText(),
  ]).toEqual([
    'Cannot modify time on an approved day',
    'You do not have permission to edit the event',
    'There was a problem editing the event',
  ]);
});

it('gives cards a size and a place', () => {
  expect([31, 32, 64, 120].map((height) => cardSize(height))).toEqual([
    'tiny',
    'small',
    'medium',
    'large',
  ]);
  expect(cardSize(79, true)).toBe('small');
  const second = { top: 0, height: 10, leftPercent: 50, widthPercent: 50, gapPx: 4 };
  expect(cardPlaceStyle(second)).toMatchObject({
    left: 'calc(50% + 2px)',
    width: 'calc(50% - 4px)',
  });
});

it('keeps a card’s tooltip in the window', () => {
  const page = { width: 800, height: 600 };
  const anchorAt = (left: number, top: number) => new DOMRect(left, top, 20, 20);
  const size = { width: 100, height: 50 };
  expect(placeCardTooltip('below', anchorAt(200, 100), size, page)).toEqual({
    left: 160,
    top: 126,
  });
  expect(placeCardTooltip('below', anchorAt(0, 570), size, page)).toEqual({ left: 8, top: 514 });
  expect(placeCardTooltip('beside', anchorAt(200, 100), size, page)).toEqual({
    left: 230,
    top: 100,
  });
  expect(placeCardTooltip('beside', anchorAt(770, 590), size, page)).toEqual({
    left: 660,
    top: 542,
  });
});

it('has a colour and a name for activity of every kind', () => {
  expect([activityCategoryColor('coding'), activityCategoryLabel('ai')]).toEqual([
    '#6366f1',
    'AI Assistant',
  ]);
  expect([activityCategoryColor(null), activityCategoryLabel('other')]).toEqual([
    '#9ca3af',
    'Activity',
  ]);
});

it('says why there is nothing to see', () => {
  expect(emptyListText('pending', '  ')).toBe('No pending suggestions');
  expect(emptyListText('pending', 'x')).toBe('Nothing matches your search');
  const today = { isToday: true, trackingState: 'tracking' } as const;
  expect(emptyDayText('2027-01-05', today)).toContain('as you work');
  expect(emptyDayText('2027-01-05', { ...today, isToday: false })).toMatch(/recorded on .*5/);
});
