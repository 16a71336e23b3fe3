/* Days and times of day as people see them, in their own zone. */

const formats = new Map<string, Intl.DateTimeFormat>();

const QUARTER_MS = 15 * 60_000;
/** By zone and quarter of an hour: formatting an instant takes long, and clocks change only then. */
const offsets = new Map<string, number>();

/** How far the clocks of a zone are ahead of UTC at an instant. */
function offsetOf(at: number, zone: string): number {
  const quarter = Math.floor(at / QUARTER_MS) * QUARTER_MS;
  const key = `${zone} ${quarter}`;
  const offset = offsets.get(key) ?? formattedClock(quarter, zone) - quarter;
  offsets.set(key, offset);
  return offset;
}

/** The wall clock of a zone at an instant, read as if it were UTC. */
function wallClock(at: number, zone: string): number {
  return at + offsetOf(at, zone);
}

function formattedClock(at: number, zone: string): number {
  let format = formats.get(zone);
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
    });
    formats.set(zone, format);
  }
  const part: Record<string, number> = {};
  for (const { type, value } of format.formatToParts(at)) part[type] = Number(value);
  const { year = 0, month = 1, day = 1, hour = 0, minute = 0 } = part;
  return Date.UTC(year, month - 1, day, hour, minute);
}

/** "YYYY-MM-DD" of an instant in a zone. */
export function localDay(instant: Date | string, zone: string): string {
  return new Date(wallClock(new Date(instant).getTime(), zone)).toISOString().slice(0, 10);
}

/** "2026-03-10T10:00:00+01:00": an instant as the clocks of a zone show it. */
export function withOffset(instant: string, zone: string): string {
  const at = Date.parse(instant);
  const minutes = offsetOf(at, zone) / 60_000;
  const two = (value: number): string => String(Math.floor(value)).padStart(2, '0');
  const ahead = Math.abs(minutes);
  const clock = new Date(wallClock(at, zone)).toISOString().slice(0, 19);
  return `${clock}${minutes < 0 ? '-' : '+'}${two(ahead / 60)}:${two(ahead % 60)}`;
}

/** Minutes since midnight at an instant in a zone. */
export function localMinutes(instant: Date | string, zone: string): number {
  return Math.floor(wallClock(new Date(instant).getTime(), zone) / 60_000) % 1440;
}

/** The instant of a day ("YYYY-MM-DD") and a time of day ("HH:mm" or "HH:mm:ss") in a zone. */
export function instantOf(day: string, time: string, zone: string): string {
  const wanted = Date.parse(`${day}T${time.length === 5 ? `${time}:00` : time}Z`);
  // The offset at the result counts; two steps find it, also on the day that clocks change.
  let instant = wanted;
  for (let step = 0; step < 2; step += 1) instant = wanted - offsetOf(instant, zone);
  return new Date(instant).toISOString();
}

export function addDays(day: string, days: number): string {
  return new Date(Date.parse(`${day}T00:00:00Z`) + days * 86_400_000).toISOString().slice(0, 10);
}

export function isWeekend(day: string): boolean {
  return [0, 6].includes(new Date(`${day}T00:00:00Z`).getUTCDay());
}

/** "20260131" and "2026-01-31" both give "2026-01-31"; everything else gives nothing. */
export function readDay(text: unknown): string | undefined {
  const match = typeof text === 'string' ? /^(\d{4})-?(\d{2})-?(\d{2})/.exec(text) : null;
  return match ? `${match[1]}-${match[2]}-${match[3]}` : undefined;
}

export function compactDay(day: string | undefined): string {
  return day?.replaceAll('-', '') ?? '';
}
