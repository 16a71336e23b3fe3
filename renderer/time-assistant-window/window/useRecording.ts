import { messageOf } from '@common/errors/message-of';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { pageBridge } from '@shared/page/page-bridge';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { computed, ref } from 'vue';
import { useTimeAssistantStore } from '../store/time-assistant-store';

/** Turning the recording of the person's windows on, and pausing it. */
export function useRecording() {
  const store = useTimeAssistantStore();
  const settings = useSettingsStore();
  const logger = useLogger();
  const toasts = useToasts();
  const isTurningOn = ref(false);

  function tell(error: unknown, logText: string, sentence: string): void {
    void logger.error('TimeAssistant', logText, { error: messageOf(error) });
    toasts.error(sentence);
  }

  async function saveEnabled(isOn: boolean): Promise<void> {
    settings.timeAssistantEnabled = isOn;
    const isSaved = await settings.saveFields({ timeAssistantEnabled: isOn });
    if (!isSaved) throw new Error('There are no settings to change');
  }

  async function turnOn(): Promise<void> {
    if (isTurningOn.value) return;
    isTurningOn.value = true;
    try {
      await saveEnabled(true);
      await pageBridge().timeAssistantCheckPermission?.();
      await store.loadStatus();
    } catch (error) {
      // Nobody is recorded who has read that it didn't work.
      await saveEnabled(false).catch(() => {});
      tell(
        error,
        'Failed to turn on Time Assistant',
        "Couldn't turn on Time Assistant. Try again, or turn it on in Settings → Time Assistant.",
      );
    } finally {
      isTurningOn.value = false;
    }
  }

  return {
    /** Not by the clock or a pause, but because the person has it off. */
    isOffBySetting: computed(() => !store.isTracking && !settings.timeAssistantEnabled),
    isTurningOn,
    turnOn,
    pause: () =>
      store
        .pause()
        .catch((error) => tell(error, 'Failed to pause', "Couldn't pause Time Assistant.")),
    resume: () =>
      store
        .resume()
        .catch((error) => tell(error, 'Failed to resume', "Couldn't resume Time Assistant.")),
  };
}

export type Recording = ReturnType<typeof useRecording>;
