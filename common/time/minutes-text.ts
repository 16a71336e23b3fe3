/** Durations as every window writes them: "45m", "2h", "2h 5m". Rounded to whole minutes, at least "0m". */
export function formatMinutes(minutes: unknown): string {
  const whole = Math.max(0, Math.round(Number(minutes) || 0));
  const [hours, rest] = [Math.floor(whole / 60), whole % 60];
  if (hours === 0) return `${rest}m`;
  return rest === 0 ? `${hours}h` : `${hours}h ${rest}m`;
}

export const durationMsToMinutes = (duration: number): number => Math.round(duration / 60_000);

/** As `formatMinutes`, but time that was spent is never "0m": half a minute reads "1m". */
export function formatMinutesDuration(minutes: number | null | undefined): string {
  return minutes && minutes > 0 ? formatMinutes(Math.max(1, Math.round(minutes))) : '0m';
}

/** The same for recorded time. */
export function formatDurationMs(duration: number | null | undefined): string {
  return duration && duration > 0 ? formatMinutesDuration(duration / 60_000) : '< 1m';
}
