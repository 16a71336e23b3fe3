import { counted } from '@common/values/counted';
import { joinNames } from '../layout/join-names';
import type { ShownSettings } from '../setting-gates';

/** Who follows the working hours; empty when nobody does. */
export function workingHoursUsers(shown: ShownSettings): string {
  const users = [
    shown.reminders && 'reminders',
    shown.dailyTargetHours && 'the weekly target',
    shown.timeAssistant && 'Time Assistant, when it only records during working hours',
  ].filter((user) => typeof user === 'string');
  return users.length ? `One set of hours, used by ${joinNames(users)}.` : '';
}

export function weeklyTargetText(dailyHours: number | '', days: number): string {
  if (dailyHours === '' || !days) return 'Your weekly target is this times your working days.';
  const weekly = Math.round(dailyHours * days * 100) / 100;
  return `Your weekly target is ${weekly} hours: this times your ${counted(days, 'working day')}.`;
}
