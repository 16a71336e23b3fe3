/**
 * Tells whether a day's Time Assistant data may have changed: a cache that stores the day's stamp,
 * taken before it read the data, is current while the stamp stays the same.
 */
export class DayStamps {
  private epoch = 0;
  private readonly counts = new Map<string, number>();

  stampOf(day: string): string {
    return `${this.epoch}.${this.counts.get(day) ?? 0}`;
  }

  noteChange(days: Iterable<unknown>): void {
    for (const day of new Set(days)) {
      if (typeof day === 'string') this.counts.set(day, (this.counts.get(day) ?? 0) + 1);
    }
  }

  noteChangeOfAllDays(): void {
    this.epoch += 1;
    this.counts.clear();
  }
}
