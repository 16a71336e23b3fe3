import { AIError } from '@common/ai/errors';
import { normalizeRange } from '@common/time-assistant/recorded-time';
import { createLatestOnly } from '@shared/page/latest-only';
import { pageBridge } from '@shared/page/page-bridge';
import { computed, onScopeDispose, ref, toValue, watch, type MaybeRefOrGetter } from 'vue';
import { askAI } from './ask-ai';
import type { ActivityOffer } from './useDescriptionWriting';
import { UserMessageError } from './user-message-error';

const RECHECK_DELAY_MS = 400;

interface DescribedTime {
  range: MaybeRefOrGetter<{ startMs: number; endMs: number } | null>;
  accountUuid: MaybeRefOrGetter<string | null>;
  taskName: MaybeRefOrGetter<string | null | undefined>;
  projectName: MaybeRefOrGetter<string | null | undefined>;
  enabled: MaybeRefOrGetter<boolean>;
}

/** Offers a description of the logged time, where the Time Assistant recorded anything in it. */
export function useActivityDescription(time: DescribedTime) {
  const hasActivity = ref(false);
  const checks = createLatestOnly();
  let recheck: ReturnType<typeof setTimeout> | undefined;

  const range = computed(() => {
    const given = toValue(time.range);
    return given && normalizeRange(given.startMs, given.endMs);
  });

  async function sessionsInRange() {
    const accountUuid = toValue(time.accountUuid);
    const read = pageBridge().timeAssistantGetRangeActivity;
    if (!range.value || !accountUuid || !read) return [];
    const { startMs, endMs } = range.value;
    const { available, sessions } = await read(accountUuid, startMs, endMs);
    return available ? sessions : [];
  }

  async function look(): Promise<void> {
    const isLatest = checks.start();
    const isPossible = toValue(time.enabled) && range.value && toValue(time.accountUuid);
    const sessions = isPossible ? await sessionsInRange().catch(() => []) : [];
    if (isLatest()) hasActivity.value = sessions.length > 0;
  }

  watch(
    [
      () => range.value?.startMs,
      () => range.value?.endMs,
      () => toValue(time.accountUuid),
      () => toValue(time.enabled),
    ],
    () => {
      clearTimeout(recheck);
      recheck = setTimeout(() => void look(), RECHECK_DELAY_MS);
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    clearTimeout(recheck);
    checks.cancel();
  });

  async function describe(signal: AbortSignal): Promise<string> {
    const accountUuid = toValue(time.accountUuid);
    /** What was recorded for one account is nothing for another's site, nor for its time logs. */
    const stayWithAccount = (): void => {
      if (toValue(time.accountUuid) !== accountUuid) throw new AIError('aborted');
    };
    const [sessions, { buildActivityPrompt, descriptionIn }] = await Promise.all([
      sessionsInRange(),
      // It brings the names of many apps, which few logs need.
      import('./activity-prompt'),
    ]);
    stayWithAccount();
    if (!range.value || sessions.length === 0) {
      hasActivity.value = false;
      throw new UserMessageError('No Time Assistant activity was recorded in this time.');
    }
    const [taskName, projectName] = [toValue(time.taskName), toValue(time.projectName)];
    const prompt = buildActivityPrompt({ ...range.value, taskName, projectName, sessions });
    const description = descriptionIn(await askAI(prompt, { signal }));
    stayWithAccount();
    if (description) return description;
    throw new UserMessageError(
      "The AI didn't suggest a description. Try again, or write one yourself.",
    );
  }

  const activity = computed<ActivityOffer | null>(() => {
    if (!hasActivity.value || !range.value) return null;
    const { startMs, endMs } = range.value;
    const label = `Uses your Time Assistant activity from ${clock(startMs)} to ${clock(endMs)}`;
    const title = `${label}. Sends the apps and window titles recorded then${namesPart()} to your Lumivane site's AI.`;
    return { label, title, describe };
  });

  function namesPart(): string {
    const known = [toValue(time.taskName) && 'task', toValue(time.projectName) && 'project'];
    const names = known.filter(Boolean);
    if (names.length === 0) return '';
    return `, and the ${names.join(' and ')} name${names.length > 1 ? 's' : ''},`;
  }

  return { activity };
}

/** "9:05 AM". */
function clock(time: number): string {
  const date = new Date(time);
  const [hour, minute] = [date.getHours(), String(date.getMinutes()).padStart(2, '0')];
  return `${hour % 12 || 12}:${minute} ${hour < 12 ? 'AM' : 'PM'}`;
}
