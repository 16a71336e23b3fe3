import { counted } from '@common/values/counted';

const UNITS = [
  { name: 'day', length: 86_400_000 },
  { name: 'hour', length: 3_600_000 },
  { name: 'minute', length: 60_000 },
  { name: 'second', length: 1000 },
];

const JUST_NOW = 10_000;

/** How long ago a time was; after a day, its date. Both are in milliseconds. */
export function ageText(time: number, now: number): string {
  const age = now - time;
  const unit = UNITS.find(({ length }) => age >= length);
  if (!unit || age < JUST_NOW) return 'just now';
  if (unit.name === 'day') {
    return new Date(time).toLocaleString(undefined, {
      month: 'short',
      day: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
    });
  }
  return `${counted(Math.floor(age / unit.length), unit.name)} ago`;
}
