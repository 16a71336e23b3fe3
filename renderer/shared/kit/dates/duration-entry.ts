export type DurationUnit = 'hours' | 'minutes';

/** Total minutes with one unit replaced. */
export function withUnit(total: number, unit: DurationUnit, amount: number): number {
  const minutes = total % 60;
  return unit === 'hours' ? amount * 60 + minutes : total - minutes + amount;
}

/** The typed digits with one more; a digit that gives no duration is dropped. */
export function addDigit(unit: DurationUnit, digits: string, digit: string): string {
  const longer = digits + digit;
  const fits = unit === 'hours' ? longer.length <= 3 : Number(longer) < 60;
  return fits ? longer : digits;
}

/** An arrow key's step. Downwards a unit stops at 0 and takes nothing from the other one. */
export function stepUnit(total: number, unit: DurationUnit, step: 1 | -1): number {
  const size = unit === 'hours' ? 60 : 1;
  const amount = unit === 'hours' ? Math.floor(total / 60) : total % 60;
  return step < 0 && amount === 0 ? total : total + step * size;
}
