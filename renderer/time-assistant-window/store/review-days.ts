import { isLogged } from '@common/time-assistant/logged';
import type { DayTimeline, DayToReview } from '@common/time-assistant/records/day';
import { getTodayStr } from '@common/time/local-day';
import { pageBridge } from '@shared/page/page-bridge';
import { ref, shallowRef } from 'vue';

/** The past days on which something is left to decide. */
export function createReviewDays(currentAccountUuid: () => Promise<string | null>) {
  const daysToReview = shallowRef<DayToReview[]>([]);
  const daysToReviewLoading = ref(false);
  /** Whose days those are; undefined before the first load. */
  let reviewAccount: string | null | undefined;

  /** What was done on a past day shows in the list without asking the engine. */
  function reviewFrom({ date, accountUuid = null, suggestedLogs: suggestions }: DayTimeline): void {
    if (date >= getTodayStr() || accountUuid !== reviewAccount) return;
    const open = suggestions.filter((one) => one.status !== 'discarded' && !isLogged(one));
    const durationMs = open.reduce(
      (sum, { startTime, endTime }) => sum + Math.max(0, endTime - startTime),
      0,
    );
    const others = daysToReview.value.filter((day) => day.date !== date);
    const days = open.length ? [...others, { date, count: open.length, durationMs }] : others;
    daysToReview.value = days.sort((one, other) => (one.date < other.date ? 1 : -1));
  }

  async function loadDaysToReview(): Promise<void> {
    const load = pageBridge().getDaysToReview;
    if (!load || daysToReviewLoading.value) return;
    daysToReviewLoading.value = true;
    try {
      let accountUuid: string | null;
      let days: DayToReview[];
      do {
        accountUuid = await currentAccountUuid();
        days = await load(accountUuid);
      } while (accountUuid !== (await currentAccountUuid()));
      daysToReview.value = Array.isArray(days) ? days : [];
      reviewAccount = accountUuid;
    } catch (error) {
      console.error('Failed to load days to review:', error);
    } finally {
      daysToReviewLoading.value = false;
    }
  }

  return { daysToReview, daysToReviewLoading, loadDaysToReview, reviewFrom };
}
