export type DurationUnit = 'hours' | 'minutes';

/** As many as a time has. */
export const MAX_DIGITS = 4;

/**
 * Total minutes with the digits that were typed into one unit. 90 minutes go on into the hours, and a
 * fourth digit makes a whole time of them, as in 0130.
 */
export function withDigits(total: number, unit: DurationUnit, digits: string): number {
  if (digits.length === MAX_DIGITS)
    return Number(digits.slice(0, 2)) * 60 + Number(digits.slice(2));
  const minutes = total % 60;
  return unit === 'hours' ? Number(digits) * 60 + minutes : total - minutes + Number(digits);
}

/** An arrow key's step. Downwards a unit stops at 0 and takes nothing from the other one. */
export function stepUnit(total: number, unit: DurationUnit, step: 1 | -1): number {
  const size = unit === 'hours' ? 60 : 1;
  const amount = unit === 'hours' ? Math.floor(total / 60) : total % 60;
  return step < 0 && amount === 0 ? total : total + step * size;
}
