import type { AppSelection, RelaunchResult } from '@common/shell/records';
import { pageBridge } from '@shared/page/page-bridge';
import { useAlert } from '@shared/page/useAlert';
import { useLogger } from '@shared/page/useLogger';
import { ref } from 'vue';

export type RestartOnHold = Extract<RelaunchResult, { relaunched: false }>['reason'];

const LOG_NAME = 'Settings';

/** Three flags, each on only when it is exactly true; all on when nothing is known. */
function selectionOf(apps: Partial<AppSelection> | null | undefined): AppSelection {
  if (!apps) return { lumivane: true, timer: true, documentEditor: true };
  return {
    lumivane: apps.lumivane === true,
    timer: apps.timer === true,
    documentEditor: apps.documentEditor === true,
  };
}

const isSame = (a: AppSelection, b: AppSelection) =>
  a.lumivane === b.lumivane && a.timer === b.timer && a.documentEditor === b.documentEditor;

/** Which apps run: chosen here, asked about, stored, and in force after a restart. */
export function useAppSelection(flush: () => Promise<void>) {
  const logger = useLogger();
  const stored = ref(selectionOf(null));
  /** As the switches show it. */
  const apps = ref(selectionOf(null));
  /** What waits for "Restart now". */
  const pending = ref<AppSelection | null>(null);
  const isApplying = ref(false);
  /** Why there was no restart: the choice is stored, and counts from the next start on. */
  const restartOnHold = ref<RestartOnHold | null>(null);

  function takeStored(selection: Partial<AppSelection> | undefined): void {
    stored.value = selectionOf(selection);
    cancel();
  }

  function choose(selection: AppSelection): void {
    apps.value = selection;
    restartOnHold.value = null;
    pending.value = isSame(selection, stored.value) ? null : { ...selection };
  }

  function cancel(): void {
    pending.value = null;
    apps.value = { ...stored.value };
  }

  async function apply(): Promise<void> {
    if (!pending.value || isApplying.value) return;
    isApplying.value = true;
    try {
      await flush();
      const selection = pending.value;
      if (!selection || isSame(selection, stored.value)) return;
      if (!(await mayTurnOffEditor(selection))) return cancel();
      const error = await store(selection);
      if (error !== null) {
        tellFailure(selection, error);
        return cancel();
      }
      stored.value = selection;
      pending.value = null;
      restartOnHold.value = await relaunch();
    } finally {
      isApplying.value = false;
    }
  }

  function tellFailure(selection: AppSelection, error: string): void {
    void logger.error(LOG_NAME, 'Failed to save the app selection', { apps: selection, error });
    void useAlert().showError("Couldn't save your choice of apps. Try again.");
  }

  /** What was saved in an edited file and isn't on Lumivane goes up first, or the person is asked. */
  async function mayTurnOffEditor(selection: AppSelection): Promise<boolean> {
    if (!stored.value.documentEditor || selection.documentEditor) return true;
    try {
      return (await pageBridge().documentEditor?.mayTurnOff?.()) ?? true;
    } catch (error) {
      tellFailure(selection, String(error));
      return false;
    }
  }

  /** Null when it is stored. */
  async function store(selection: AppSelection): Promise<string | null> {
    try {
      const outcome = await window.desktop.setAppSelection({ ...selection });
      if (!outcome) {
        return 'This build cannot change which apps run. Restart the app and try again.';
      }
      return outcome.success ? null : outcome.error;
    } catch (error) {
      return String(error);
    }
  }

  /** Null: the app restarts. */
  async function relaunch(): Promise<RestartOnHold | null> {
    try {
      const result = await window.desktop.relaunchApp();
      return result?.relaunched === false ? result.reason : null;
    } catch (error) {
      const data = { error: String(error) };
      void logger.error(LOG_NAME, 'Relaunch failed; the apps apply on next launch', data);
      return 'kept-open';
    }
  }

  return { apps, pending, isApplying, restartOnHold, takeStored, choose, cancel, apply };
}
