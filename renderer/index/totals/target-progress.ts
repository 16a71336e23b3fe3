/** Logged time against a target. */
export interface TargetProgress {
  fraction: number;
  remainingMinutes: number;
  overMinutes: number;
  met: boolean;
}

export function targetProgress(loggedMinutes: unknown, targetMinutes: unknown): TargetProgress {
  const [logged, target] = [loggedMinutes, targetMinutes].map((minutes) =>
    Math.max(0, Number(minutes) || 0),
  ) as [number, number];
  if (target === 0) return { fraction: 0, remainingMinutes: 0, overMinutes: 0, met: false };
  return {
    fraction: Math.min(1, logged / target),
    remainingMinutes: Math.max(0, target - logged),
    overMinutes: Math.max(0, logged - target),
    met: logged >= target,
  };
}
