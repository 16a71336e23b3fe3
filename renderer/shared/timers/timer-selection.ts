import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { useSettingsStore } from '@shared/settings/settings-store';
import { ref, watch } from 'vue';
import { log } from './log';
import type { TimerList } from './timer-list';

/** Which timer the window acts on, and which are marked together. */
export function createTimerSelection(list: TimerList) {
  const selectedTimerId = ref<string | null>(null);
  /** Since the list was loaded. */
  let hasChosen = false;

  function selectTimer(timer: Pick<LiveTimer, '_id'> | null): Promise<void> {
    hasChosen = true;
    return preselectTimer(timer);
  }

  /** What nobody chose gives way to the timer that runs. */
  async function preselectTimer(timer: Pick<LiveTimer, '_id'> | null): Promise<void> {
    const timerId = timer?._id ?? null;
    for (const each of list.timers.value) each.selected = each._id === timerId;
    selectedTimerId.value = timerId;
    list.publish();
    try {
      const settings = useSettingsStore();
      settings.lastSelectedTimerId = timerId;
      await settings.saveSingleField('lastSelectedTimerId', timerId);
    } catch (error) {
      const data = { error: messageOf(error) };
      if (timerId) log.error('Error saving selected timer to settings', { timerId, ...data });
      else log.error('Error clearing selected timer from settings', data);
    }
  }

  // The selected timer is gone, and the one that runs takes its place. Nobody chose to have none.
  watch(list.timers, (timers) => {
    if (selectedTimerId.value === null || list.find(selectedTimerId.value)) return;
    const running = timers.find(({ active }) => active);
    if (!running) return;
    if (timers.some(({ selected }) => selected)) selectedTimerId.value = running._id;
    else void preselectTimer(running);
  });

  return {
    selectedTimerId,
    selectTimer,
    preselectTimer,
    /** Whether somebody chose what they work with, be it what was selected before. */
    hasChosenTimers: (): boolean => hasChosen,
    forgetChoice: (): void => void (hasChosen = false),

    toggleTimerSelection({ _id }: Pick<LiveTimer, '_id'>): void {
      const timer = list.find(_id);
      if (!timer) return;
      hasChosen = true;
      timer.selected = !timer.selected;
      list.publish();
    },

    /** And no others: what the search hides must not be deleted along with them. */
    selectVisibleTimers(): void {
      hasChosen = true;
      const visible = new Set(list.visibleTimers.value);
      for (const timer of list.timers.value) timer.selected = visible.has(timer);
      list.publish();
    },

    deselectTimers(ids: readonly string[]): void {
      for (const timer of list.timers.value) if (ids.includes(timer._id)) timer.selected = false;
      if (list.timers.value.some(({ selected }) => selected)) list.publish();
      else void selectTimer(null);
    },
  };
}
