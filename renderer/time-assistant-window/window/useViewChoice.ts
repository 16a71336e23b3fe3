import { useSettingsStore } from '@shared/settings/settings-store';
import { computed, ref } from 'vue';

export type DayViewName = 'timeline' | 'grid';

const KEY = 'timeAssistant.activeView';
/** Earlier versions had other names for it. */
const GRID_NAMES = ['grid', 'list'];

function storedChoice(): DayViewName {
  try {
    return GRID_NAMES.includes(localStorage.getItem(KEY) ?? '') ? 'grid' : 'timeline';
  } catch {
    return 'timeline';
  }
}

/** Which of its two views the day is shown in. The grid counts only while the settings offer it. */
export function useViewChoice() {
  const settings = useSettingsStore();
  /** Made in this page. The first look into the storage takes its time, so it waits until it counts. */
  const choice = ref<DayViewName | null>(null);
  const offersGrid = computed(() => settings.timeAssistantGridView);

  return {
    offersGrid,
    view: computed<DayViewName>({
      get: () => (offersGrid.value ? (choice.value ?? storedChoice()) : 'timeline'),
      set(view) {
        choice.value = view;
        try {
          localStorage.setItem(KEY, view);
        } catch {
          // It holds until the window is closed.
        }
      },
    }),
  };
}
