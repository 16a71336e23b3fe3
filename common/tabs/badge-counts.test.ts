import { expect, it } from 'vitest';
import {
  BADGE_COUNT_PREFIX,
  badgeCountFor,
  badgeDescription,
  parseBadgeCountMessage,
} from './badge-counts';

it.each([
  ['inbox:7', { kind: 'inbox', count: 7 }],
  ['notifications:999999999', { kind: 'notifications', count: 999_999_999 }],
  ['inbox:1234567890', null],
  ['inbox:-1', null],
  ['inbox:3.5', null],
  ['inbox:7 ', null],
  ['inbox:7\n', null],
  ['mentions:2', null],
  ['inbox:', null],
])('reads %j as %j', (report, expected) => {
  expect(parseBadgeCountMessage(`${BADGE_COUNT_PREFIX}${report}`)).toEqual(expected);
  expect(parseBadgeCountMessage(report)).toBeNull();
});

it.each([
  ['inbox', 7],
  ['notifications', 2],
  ['none', 0],
  ['of a newer version', 7],
  [undefined, 7],
])('shows for the source %j the number %i', (source, expected) => {
  expect(badgeCountFor({ inbox: 7, notifications: 2 }, source)).toBe(expected);
});

it.each([
  [1, 'inbox', '1 unread Inbox item'],
  [3, 'notifications', '3 unread notifications'],
  [0, 'notifications', ''],
] as const)('describes %i of "%s"', (count, source, expected) => {
  expect(badgeDescription(count, source)).toBe(expected);
});
