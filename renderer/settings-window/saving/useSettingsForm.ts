import { copyOf, isSame, refreshSnapshot } from '@common/settings/patch';
import type { SettingsPatch } from '@common/settings/records';
import { toPlain } from '@shared/page/to-plain';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { nextTick, reactive, ref, watch } from 'vue';
import { documentPatchFor } from './field-rules';
import { createInstantSaver } from './instant-saver';
import { SETTINGS_FIELDS, settingsValuesOf } from './settings-values';
import { addTypedEntries } from './typed-entries';
import { useSaveStatus } from './useSaveStatus';

const LOG_NAME = 'Settings';

/** The window's working copy of the settings, whose every change is stored by itself. */
export function useSettingsForm() {
  const store = useSettingsStore();
  const logger = useLogger();
  const { status, showStatus } = useSaveStatus();
  const problems = ref<Record<string, string>>({});

  const settings = reactive(settingsValuesOf(store));
  // The same record by any name, for what is done alike with every field.
  const values = settings as unknown as Record<string, unknown>;
  /** What is stored, or on its way there. */
  const baseline: Record<string, unknown> = toPlain({ ...values });
  /** What surely is stored: a failed save goes back to it. */
  const stored: Record<string, unknown> = toPlain({ ...values });
  let launching = Promise.resolve(true);

  const saver = createInstantSaver({
    read: (field) => values[field],
    write: (field, value) => (values[field] = value),
    baseline: (field) => baseline[field],
    commit,
    onChange: tellPendingEdits,
  });

  for (const field of SETTINGS_FIELDS) {
    watch(
      () => values[field],
      () => void saver.changed(field),
      { deep: true },
    );
  }

  async function commit(field: string, value: unknown): Promise<void> {
    baseline[field] = copyOf(value);
    // At once: another value there would be taken for a change from elsewhere.
    showInStore(field, value);
    if (field === 'startOnLaunch' && !(await launchAtLogin(value === true))) {
      return takeBack(field, value);
    }
    try {
      const isSaved = await store.saveFields(documentPatchFor(field, value) as SettingsPatch);
      if (!isSaved) throw new Error('There is no settings document');
      stored[field] = copyOf(value);
      showStatus('saved');
    } catch (error) {
      void logger.error(LOG_NAME, 'Could not save a setting', { key: field, error: String(error) });
      takeBack(field, value);
      showStatus('failed');
      if (field === 'startOnLaunch') await launchAtLogin(settings.startOnLaunch);
    }
  }

  /** In turn: on and off at once would leave the system with either. */
  function launchAtLogin(launch: boolean): Promise<boolean> {
    launching = launching.then(() => askToLaunchAtLogin(launch));
    return launching;
  }

  /** The system may refuse; then nothing is stored. */
  async function askToLaunchAtLogin(launch: boolean): Promise<boolean> {
    let error: string;
    try {
      const outcome = await window.desktop.setAutoLaunch(launch);
      if (outcome?.success !== false) return true;
      error = outcome.error;
    } catch (thrown) {
      error = String(thrown);
    }
    void logger.error(LOG_NAME, 'Could not update start on system launch', { error });
    void useAlert().showError(
      'Couldn\'t change "Start on system launch". Your system may have refused the change.',
    );
    return false;
  }

  /** Puts the stored value back, but never over what was chosen since. */
  function takeBack(field: string, failed: unknown): void {
    if (!isSame(baseline[field], failed)) return;
    baseline[field] = copyOf(stored[field]);
    if (isSame(values[field], failed)) values[field] = copyOf(stored[field]);
    showInStore(field, stored[field]);
  }

  /** The page itself follows its store: the theme above all. */
  function showInStore(field: string, value: unknown): void {
    store.$patch((state) => {
      Object.assign(
        state,
        field === 'scrollTimerNames' ? documentPatchFor(field, value) : { [field]: copyOf(value) },
      );
    });
  }

  function tellPendingEdits(): void {
    problems.value = saver.problems();
    try {
      window.desktop.settingsPendingEdits(toPlain(saver.pendingPatch()) as SettingsPatch);
    } catch (error) {
      const data = { error: String(error) };
      void logger.error(LOG_NAME, 'Could not tell main about a pending setting', data);
    }
  }

  /** What another window has stored shows here too, but for what is being edited. */
  function takeChangesFromElsewhere(): void {
    const { refreshed } = refreshSnapshot(values, baseline, { ...settingsValuesOf(store) });
    for (const field of refreshed) stored[field] = copyOf(values[field]);
  }

  watch(store.$state, takeChangesFromElsewhere, { deep: true });

  /** Stores what is edited, one field or all, and waits until it is. */
  async function flush(field?: string): Promise<void> {
    if (field === undefined) addTypedEntries();
    // A change of this very moment has not been seen yet.
    await nextTick();
    await saver.flush(field);
  }

  return { settings, problems, status, flush };
}
