import { formatClockText, parseClockText } from '@common/time/clock-text';
import { expect, it } from 'vitest';
import {
  roundMinute,
  stepHour,
  stepMinute,
  withPastedTime,
  withTypedHour,
  withTypedMinute,
} from './clock-entry';

const after = (text: string, change: (time: number) => number) =>
  formatClockText(change(parseClockText(text) ?? NaN));

it.each([
  ['10:07 AM', 5, '10:05 AM'],
  ['10:05 AM', 10, '10:10 AM'],
  ['11:58 AM', 5, '12:00 PM'],
  ['11:58 PM', 5, '12:00 AM'],
  ['12:58 PM', 5, '01:00 PM'],
  ['10:07 AM', null, '10:07 AM'],
])('rounds %s in steps of %s to %s', (text, step, rounded) => {
  expect(after(text, (time) => roundMinute(time, step))).toBe(rounded);
});

it.each([
  ['09:10 AM', '15', '03:10 PM', '03:10 PM'],
  ['09:10 AM', '12', '12:10 PM', '12:10 PM'],
  ['09:10 PM', '24', '12:10 PM', '12:10 AM'],
  ['09:10 PM', '0', '12:10 PM', '12:10 AM'],
  ['09:10 PM', '', '12:10 PM', '12:10 PM'],
  ['09:10 PM', '7', '07:10 PM', '07:10 AM'],
])('%s with the hour "%s" typed is %s, on a 24-hour clock %s', (text, hour, typed, ofDay) => {
  expect(after(text, (time) => withTypedHour(time, hour, false))).toBe(typed);
  expect(after(text, (time) => withTypedHour(time, hour, true))).toBe(ofDay);
});

it.each([
  ['09:30', '09:30 PM', '09:30 AM'],
  ['9h30', '09:30 PM', '09:30 AM'],
  ['0930', '09:30 PM', '09:30 AM'],
  ['14:05:59', '02:05 PM', '02:05 PM'],
  ['12:30 a.m.', '12:30 AM', '12:30 AM'],
  ['2026-05-12 09:30', 'none', 'none'],
  ['2530', 'none', 'none'],
])('takes %s whole where 9:10 PM stood', (pasted, time, ofDay) => {
  const taken = [false, true].map((hasDayClock) => {
    const found = withPastedTime(21 * 60 + 10, pasted, hasDayClock);
    return found === null ? 'none' : formatClockText(found);
  });
  expect(taken).toEqual([time, ofDay]);
});

it.each([
  ['10:00 AM', 75, null, '11:15 AM'],
  ['11:00 AM', 75, null, '12:15 PM'],
  ['12:00 PM', 75, null, '01:15 PM'],
  ['11:00 PM', 75, null, '12:15 AM'],
  ['10:00 AM', 99, 15, '11:45 AM'],
])('%s with the minute %i typed, in steps of %s, is %s', (text, minute, step, typed) => {
  expect(after(text, (time) => withTypedMinute(time, minute, step))).toBe(typed);
});

it.each([
  ['11:00 AM', '12:00 AM', '10:00 AM'],
  ['12:00 PM', '01:00 PM', '11:00 PM'],
  ['01:00 PM', '02:00 PM', '12:00 PM'],
])('turns the hour of %s to %s and %s', (text, next, previous) => {
  expect(after(text, (time) => stepHour(time, 1))).toBe(next);
  expect(after(text, (time) => stepHour(time, -1))).toBe(previous);
});

it.each([
  ['10:55 AM', '10:00 AM', '10:50 AM'],
  ['10:03 AM', '10:08 AM', '10:55 AM'],
])('turns the minute of %s to %s and %s', (text, next, previous) => {
  expect(after(text, (time) => stepMinute(time, 5))).toBe(next);
  expect(after(text, (time) => stepMinute(time, -5))).toBe(previous);
});
