import type { PowerProfile } from '@common/shell/records';
import type { SystemAwayEvent } from '@common/timers/records';
import { useNotifications } from '@shared/notifications/useNotifications';
import { pageBridge } from '@shared/page/page-bridge';
import { whenTypingRests } from '@shared/page/typing-rest';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { computed, onBeforeUnmount, onMounted, ref, shallowRef, watch } from 'vue';
import { applyIdleChoice } from './apply-idle-choice';
import { createAwayEpisode } from './away-episode';
import { awaySummary, isChoiceAllowed } from './idle-choices';
import {
  IDLE_CHOICE,
  type IdleChoiceResult,
  type IdleChoices,
  type IdlePrompt,
} from './idle-records';

const DEFAULT_IDLE_MINUTES = 15;

/**
 * Notices that the person was away while timers ran, for as long as the Timer window's screen lives.
 * The time stays on the timers until the person has chosen what to do with it.
 */
export function useIdleDetection() {
  const timers = useTimerStore();
  const settings = useSettingsStore();
  const episode = createAwayEpisode(timers);

  const isIdle = ref(false);
  const prompt = shallowRef<IdlePrompt | null>(null);
  const applying = ref(false);
  const hasRunning = computed(() => timers.timers.some(({ active }) => active));
  const thresholdMs = (): number => (Number(settings.idleTime) || DEFAULT_IDLE_MINUTES) * 60_000;

  let periods: Pick<PowerProfile, 'idleCheckVisible' | 'idleCheckHidden'> = {
    idleCheckVisible: 5000,
    idleCheckHidden: 30_000,
  };
  let poll: { timer: ReturnType<typeof setInterval>; period: number } | undefined;
  let isChecking = false;
  /** Waits for the person while the computer is asleep or locked. */
  let returnListeners: AbortController | undefined;
  /** The person was seen before the system said that the away time is over. */
  let wasSeenBack = false;
  let isMounted = false;

  function follow(): void {
    // An answer may still come after the end.
    if (!isMounted) return;
    isIdle.value = episode.isOpen();
    const isAway = settings.pauseOnIdle && episode.isSystemAway();
    if (isAway) listenForReturn();
    else stopListening();
    const mustPoll = settings.pauseOnIdle && !isAway && (episode.isOpen() || hasRunning.value);
    if (mustPoll) startIdleDetection();
    else stopIdleDetection();
  }

  function startIdleDetection(): void {
    const period = document.hidden ? periods.idleCheckHidden : periods.idleCheckVisible;
    if (poll?.period === period) return;
    stopIdleDetection();
    poll = { timer: setInterval(() => void checkIdleState(), period), period };
  }

  function stopIdleDetection(): void {
    clearInterval(poll?.timer);
    poll = undefined;
  }

  async function checkIdleState(): Promise<void> {
    const { getIdleTime } = pageBridge();
    if (!settings.pauseOnIdle || !getIdleTime || isChecking) return;
    isChecking = true;
    try {
      takeIdleTime((Number(await getIdleTime()) || 0) * 1000);
    } catch (error) {
      console.error('Error checking idle state:', error);
    } finally {
      isChecking = false;
    }
  }

  function takeIdleTime(idleMs: number): void {
    if (!settings.pauseOnIdle) return;
    const idleStart = Date.now() - idleMs;
    if (idleMs >= thresholdMs()) {
      if (episode.isOpen() || hasRunning.value) episode.open(idleStart);
    } else if (episode.isOpen() && !episode.isSystemAway()) {
      const found = episode.close(idleStart, thresholdMs());
      if (found) void offer(found);
    }
    follow();
  }

  async function offer(found: IdlePrompt): Promise<void> {
    const isSeen = !document.hidden && document.hasFocus() && !settings.compactMode;
    if (!isSeen) {
      const { duration } = awaySummary(found.since, found.until);
      const names = found.entries.map(({ name }) => name);
      useNotifications().notifications.idleTimeToReview(duration, names);
    }
    await whenTypingRests();
    if (settings.pauseOnIdle) prompt.value = found;
  }

  function onSystemAway({ phase, since }: SystemAwayEvent): void {
    if (!settings.pauseOnIdle || !Number.isFinite(since)) return;
    const isWatched = episode.isOpen() || hasRunning.value;
    if (phase === 'start') {
      wasSeenBack = false;
      if (isWatched) episode.open(since, { systemAway: true });
      follow();
    } else if (wasSeenBack) {
      wasSeenBack = false;
    } else if (isWatched) {
      episode.open(since);
      endSystemAway();
    }
  }

  function endSystemAway(): void {
    episode.endSystemAway();
    follow();
    void checkIdleState();
  }

  function listenForReturn(): void {
    if (returnListeners) return;
    returnListeners = new AbortController();
    const options = { capture: true, signal: returnListeners.signal };
    const seeBack = (): void => {
      wasSeenBack = true;
      endSystemAway();
    };
    for (const sign of ['focus', 'pointerdown', 'keydown']) {
      window.addEventListener(sign, seeBack, options);
    }
    document.addEventListener('visibilitychange', () => document.hidden || seeBack(), options);
  }

  function stopListening(): void {
    returnListeners?.abort();
    returnListeners = undefined;
  }

  /** Answers what the person should be told. */
  async function applyChoices(choices: IdleChoices): Promise<IdleChoiceResult[]> {
    const applied = prompt.value;
    if (!applied || applying.value) return [];
    applying.value = true;
    const toTell: IdleChoiceResult[] = [];
    try {
      for (const entry of applied.entries) {
        const choice = choices[entry._id] ?? IDLE_CHOICE.KEEP;
        if (choice === IDLE_CHOICE.KEEP || !isChoiceAllowed(entry, choice)) continue;
        const result = await applyIdleChoice(timers, entry, choice, applied);
        if ('message' in result) toTell.push(result);
      }
    } finally {
      applying.value = false;
      if (prompt.value === applied) prompt.value = null;
    }
    return toTell;
  }

  function dismissPrompt(): void {
    if (!applying.value) prompt.value = null;
  }

  function takePeriods(profile: PowerProfile | null | undefined): void {
    if (!profile) return;
    periods = profile;
    follow();
  }

  watch([() => settings.idleTime, hasRunning], follow);
  watch(
    () => settings.pauseOnIdle,
    (isOn) => {
      if (!isOn) {
        episode.drop();
        dismissPrompt();
      }
      follow();
    },
  );

  let endings: (() => void)[] = [];
  onMounted(() => {
    isMounted = true;
    const bridge = pageBridge();
    bridge.getPowerProfile?.().then(takePeriods, () => {});
    bridge.onPowerProfileChanged?.(takePeriods);
    document.addEventListener('visibilitychange', follow);
    endings = [
      bridge.onSystemAway?.(onSystemAway) ?? (() => {}),
      () => document.removeEventListener('visibilitychange', follow),
    ];
    follow();
  });
  onBeforeUnmount(() => {
    isMounted = false;
    for (const end of endings) end();
    stopListening();
    stopIdleDetection();
  });

  return {
    isIdle,
    prompt,
    applying,
    applyChoices,
    dismissPrompt,
    startIdleDetection,
    stopIdleDetection,
    checkIdleState,
    onSystemAway,
  };
}
