const YEAR_FIRST = 'YYYY-MM-DD';

/**
 * The local day that somebody typed in digits, in the order of a date format such as "DD/MM/YYYY":
 * 5 is a day of this month, 5/3 one of this year, and 5/3/27 lies in 2027. Null when there is no
 * such day.
 */
export function parseTypedDate(
  text: string,
  dateFormat: string = YEAR_FIRST,
  now: Date = new Date(),
): Date | null {
  const pieces = text.split(/[/.-]/).filter(Boolean);
  const [piece, ...others] = pieces;
  if (piece === undefined || !pieces.every((digits) => /^\d+$/.test(digits))) return null;
  const thisYear = now.getFullYear();
  if (others.length === 0) {
    return piece.length <= 2 ? existingDay(thisYear, now.getMonth() + 1, Number(piece)) : null;
  }
  if (others.length > 2) return null;
  const [first = NaN, second = NaN, third = thisYear] = pieces.map(Number);
  switch (firstPartOf(dateFormat || YEAR_FIRST)) {
    case 'Y':
      return others.length === 2 ? existingDay(first, second, third) : null;
    case 'M':
      return existingDay(third, first, second);
    default:
      return existingDay(third, second, first);
  }
}

const firstPartOf = (dateFormat: string) => /[DMY]/.exec(dateFormat.toUpperCase())?.[0];

function existingDay(typedYear: number, month: number, day: number): Date | null {
  const year = typedYear < 100 ? typedYear + 2000 : typedYear;
  const date = new Date(year, month - 1, day);
  const exists =
    date.getFullYear() === year && date.getMonth() === month - 1 && date.getDate() === day;
  return exists ? date : null;
}
