/** Sunday first, as days are numbered. */
export const WEEKDAY_SHORT = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];

/** Weekdays, 0 being Sunday, in short: "Mon–Fri", "Weekends", "Mon, Wed". Empty for none and for all. */
export function describeDays(days: readonly number[]): string {
  const names = WEEKDAY_SHORT.filter((_, day) => days.includes(day));
  switch (names.join()) {
    case WEEKDAY_SHORT.join():
      return '';
    case 'Mon,Tue,Wed,Thu,Fri':
      return 'Mon–Fri';
    case 'Sun,Sat':
      return 'Weekends';
    default:
      return names.join(', ');
  }
}
