import { changedKeysOf, applyPatch } from '@common/settings/patch';
import { defaultPageSettings, pageSettingsOf } from '@common/settings/page-settings';
import type {
  NotifySettings,
  PageSettings,
  SettingsPatch,
  SettingsRecord,
  TimerListColumn,
  TimerListColumnName,
} from '@common/settings/records';
import { normalizeReminderSettings, workingHoursOf } from '@common/timers/working-hours';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { defineStore } from 'pinia';
import { reactive, ref, toRefs } from 'vue';

interface NotifySwitches {
  notifyDelete: boolean;
  notifyIdle: boolean;
  notifyLong: boolean;
  notifyStart: boolean;
}

/** The notification switches stand beside the other settings here; the document has them together. */
type StoreSettings = Omit<PageSettings, 'notify'> & NotifySwitches;

type SettingKey = keyof PageSettings;

/** What a whole save leaves to those who change it. */
const NOT_IN_FORM = [
  'lastSelectedAccountUuid',
  'workingHoursNotice',
  'lastSelectedTimerId',
  'compactMode',
  'columns',
  'windowBounds',
  'windowMaximized',
  'windowDisplay',
  'quickAddTaskType',
  'quickAddCreateAnother',
  'webViewWindowBounds',
  'webViewWindowMaximized',
  'webViewWindowDisplay',
] as const satisfies readonly SettingKey[];

type FormSettings = Omit<PageSettings, (typeof NOT_IN_FORM)[number]>;

interface SaveUnderWay {
  value: unknown;
  number: number;
}

function toStore({ notify, ...settings }: PageSettings): StoreSettings {
  return {
    ...settings,
    notifyDelete: notify.delete,
    notifyIdle: notify.idle,
    notifyLong: notify.long,
    notifyStart: notify.start,
  };
}

function toPageSettings(values: StoreSettings): PageSettings {
  const { notifyDelete, notifyIdle, notifyLong, notifyStart, ...settings } = values;
  const notify: NotifySettings = {
    delete: notifyDelete,
    idle: notifyIdle,
    long: notifyLong,
    start: notifyStart,
  };
  return { ...settings, notify };
}

/**
 * The settings as reactive values, which follow what other pages save. Setting one saves nothing, and
 * a save changes none: callers set the value, then save its key.
 */
export const useSettingsStore = defineStore('settings', () => {
  const values = reactive(toStore(defaultPageSettings()));
  /** The document's `_id`, 0 while none is known. */
  const settingsId = ref<string | 0>(0);

  const savesUnderWay = new Map<string, SaveUnderWay>();
  let saveCounter = 0;
  let giveReady = (): void => {};
  const firstLoad = new Promise<void>((resolve) => {
    giveReady = resolve;
  });

  pageBridge().onSettingsUpdated?.(() => void loadSettings());

  async function loadSettings(): Promise<void> {
    try {
      const stored = await window.desktop.dbGetSettings();
      if (stored) takeDocument(stored);
      // Only a missing document is made anew: one that can't be read is still there.
      else await createDefaultSettings();
    } catch (error) {
      console.error('Error loading settings:', error);
    } finally {
      giveReady();
    }
  }

  function takeDocument(stored: SettingsRecord): void {
    // A reload must not take back what is just being saved.
    const unsaved = [...savesUnderWay].map(([key, { value }]) => [key, value]);
    const document = applyPatch(stored, Object.fromEntries(unsaved));
    settingsId.value = document._id || 0;
    Object.assign(values, toStore(pageSettingsOf(document, toPageSettings(values))));
  }

  async function createDefaultSettings(): Promise<void> {
    const { compactMode, quickAddTaskType, quickAddCreateAnother, columns } = values;
    const { lastSelectedAccountUuid, lastSelectedTimerId } = values;
    const created = await window.desktop.dbCreateSettings(
      toPlain({
        ...formSettings(),
        columns,
        compactMode,
        quickAddTaskType,
        quickAddCreateAnother,
        lastSelectedAccountUuid,
        lastSelectedTimerId,
      }),
    );
    // Another window may have been first: then the answer is its document.
    takeDocument(created);
  }

  function formSettings(): FormSettings {
    const settings = toPlain(toPageSettings(values));
    settings.volume = Number(settings.volume);
    settings.reminders = normalizeReminderSettings(settings.reminders);
    settings.workingHours = workingHoursOf({ workingHours: settings.workingHours });
    const callers = new Set<string>(NOT_IN_FORM);
    const form = Object.entries(settings).filter(([key]) => !callers.has(key));
    // Built from entries, which carry no types.
    return Object.fromEntries(form) as FormSettings;
  }

  function getSettingsObject(): FormSettings & { _id?: string } {
    return settingsId.value ? { _id: settingsId.value, ...formSettings() } : formSettings();
  }

  /** Answers false, and writes nothing, while no settings document is known. */
  async function saveFields(
    patch: SettingsPatch,
    { notify = true }: { notify?: boolean } = {},
  ): Promise<boolean> {
    try {
      return await save(patch, notify);
    } catch (error) {
      console.error('Error saving fields:', error);
      throw error;
    }
  }

  /** Saves one key without telling the main process. */
  async function saveSingleField<Key extends SettingKey>(
    key: Key,
    value: PageSettings[Key],
  ): Promise<boolean> {
    try {
      return await save({ [key]: value }, false);
    } catch (error) {
      console.error(`Error saving ${key}:`, error);
      throw error;
    }
  }

  async function save(patch: SettingsPatch, notify: boolean): Promise<boolean> {
    await firstLoad;
    if (!settingsId.value) return false;
    const changedKeys = changedKeysOf(patch);
    if (!changedKeys.length) return true;

    const fields = toPlain(patch);
    const number = ++saveCounter;
    for (const [key, value] of Object.entries(fields)) {
      if (changedKeys.includes(key)) savesUnderWay.set(key, { value, number });
    }
    try {
      await window.desktop.dbSaveSettings({ ...fields, _id: settingsId.value });
    } finally {
      for (const key of changedKeys) {
        if (savesUnderWay.get(key)?.number === number) savesUnderWay.delete(key);
      }
    }
    logSaved(changedKeys);
    if (notify) window.desktop.onSettingsChanged({ changedKeys });
    return true;
  }

  function logSaved(keys: readonly string[]): void {
    const record = {
      timestamp: new Date().toISOString(),
      level: 'DEBUG',
      component: 'settingsStore',
      message: `Saved fields: ${keys.join(', ')}`,
      data: null,
    } as const;
    // What was saved stays saved when the log can't tell.
    window.desktop.logWrite(record).catch(() => {});
  }

  async function dismissWorkingHoursNotice(): Promise<void> {
    values.workingHoursNotice = null;
    await saveFields({ workingHoursNotice: null });
  }

  function setColumnVisibility(name: TimerListColumnName, visible: boolean): void {
    const column = values.columns.find((column) => column.name === name);
    if (column) column.visible = visible;
  }

  /** Takes the other columns in their new order; the time always comes last. */
  function setColumnOrder(columns: readonly TimerListColumn[]): void {
    const time = values.columns.filter(({ name }) => name === 'time');
    values.columns.splice(0, values.columns.length, ...columns, ...time);
  }

  return {
    ...toRefs(values),
    settingsId,
    loadSettings,
    saveFields,
    saveSingleField,
    createDefaultSettings,
    getSettingsObject,
    dismissWorkingHoursNotice,
    setColumnVisibility,
    setColumnOrder,
  };
});
