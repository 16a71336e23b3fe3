import { minutesToLog } from '@common/time-assistant/recorded-time';
import { useSettingsStore } from '@shared/settings/settings-store';

type Loggable = Parameters<typeof minutesToLog>[0];

/** How many minutes an item is logged with: rounded up as the settings say. */
export function useSuggestionMinutes() {
  const settings = useSettingsStore();
  return {
    suggestionMinutes(item: Loggable): number {
      const minutes = minutesToLog(item);
      const step = Number(settings.roundTimeToNearest) || 0;
      return step > 0 ? Math.ceil(minutes / step) * step : minutes;
    },
  };
}
