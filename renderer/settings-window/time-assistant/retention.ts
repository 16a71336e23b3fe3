/** Days; 0 keeps activity for ever. */
const PERIODS = [7, 14, 30, 60, 90, 180, 365];

export function retentionLabel(days: number): string {
  if (days === 0) return 'Keep forever';
  return days === 365 ? '1 year' : `${days} days`;
}

export function retentionChoices(current: number): { value: number; label: string }[] {
  const own = Number.isFinite(current) && current > 0 ? [current] : [];
  const periods = [...new Set([...PERIODS, ...own])].sort((a, b) => a - b);
  return [...periods, 0].map((value) => ({ value, label: retentionLabel(value) }));
}

export function isShorter(days: number, than: number): boolean {
  return days > 0 && (than <= 0 || days < than);
}
