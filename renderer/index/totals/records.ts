import type { TargetTotals } from '@common/timers/records';

export type SummaryPeriod = 'today' | 'week';

export interface BreakdownTask {
  id: string | null;
  minutes: number;
  label: string;
  /** False when the label stands in for a name that the service didn't tell. */
  named: boolean;
}

export interface BreakdownProject extends BreakdownTask {
  billableMinutes: number;
  tasks: BreakdownTask[];
}

/** The logged time of a day or a week. */
export interface PeriodBreakdown {
  totalMinutes: number;
  billableMinutes: number;
  nonBillableMinutes: number;
  unknownBillingMinutes: number;
  entryCount: number;
  billingKnown: boolean;
  projects: BreakdownProject[];
}

export interface SummaryDay {
  /** "YYYY-MM-DD" */
  key: string;
  label: string;
  minutes: number;
  isToday: boolean;
  isFuture: boolean;
}

export interface SummaryBreakdown {
  today: PeriodBreakdown;
  week: PeriodBreakdown;
  /** From Monday on. */
  days: SummaryDay[];
}

/** What the time summary shows. */
export interface TimeSummaryState {
  accountUuid: string | null;
  hasUser: boolean;
  loading: boolean;
  failed: boolean;
  totals: TargetTotals | null;
  breakdown: SummaryBreakdown | null;
  /** The week has more time logs than were read. */
  truncated: boolean;
  fetchedAt: number | null;
}
