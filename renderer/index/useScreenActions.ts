import type { LiveTimer } from '@common/timers/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { useAlert } from '@shared/page/useAlert';
import { useSettingsStore } from '@shared/settings/settings-store';
import { useTimerStore } from '@shared/timers/timer-store';
import { shallowReactive } from 'vue';
import { leaveCompactMode } from './controls/compact-mode';
import { timerDeleteConfirmation } from './timer-dialog/delete-confirmation';

export type ScreenActions = ReturnType<typeof useScreenActions>;

/** An open "Add timer", or "Edit timer" for one. */
interface TimerForm {
  key: string;
  timer: LiveTimer | null;
}

/** What people do with their timers here, and the dialogs that this opens. */
export function useScreenActions() {
  const { desktop } = window;
  const timers = useTimerStore();
  const accounts = useAccountStore();
  const settings = useSettingsStore();

  const dialogs = shallowReactive({
    /** Also those of other accounts: each goes with its account, and comes back with what was typed. */
    timerForms: [] as readonly TimerForm[],
    isImporting: false,
    isSummaryOpen: false,
    /** Copies: what is logged is what was chosen. */
    logged: null as LiveTimer[] | null,
  });

  function openTimerForm(timer: LiveTimer | null): void {
    const key = `${accounts.currentAccount?.uuid} ${timer?._id}`;
    if (dialogs.timerForms.some((form) => form.key === key)) return;
    dialogs.timerForms = [...dialogs.timerForms, { key, timer }];
  }

  /** A compact window has no room for the dialog; it stays as it is and a window of its own opens. */
  function addTimer(): void {
    if (!settings.compactMode) {
      openTimerForm(null);
      return;
    }
    desktop.openAddTimerWindow({
      accountUuid: accounts.currentAccount?.uuid ?? null,
      websocketAuthenticated: timers.websocketAuthenticated,
      existingTimers: timers.timers.map(({ _id, taskId, isSynced }) => ({ _id, taskId, isSynced })),
    });
  }

  async function logTime(): Promise<void> {
    // First: it counts the running timer on to now.
    const selected = timers.getSelectedTimerSnapshot();
    const chosen = timers.selectedTimers.map((timer) => ({ ...timer }));
    if (chosen.length > 1) {
      await leaveCompactMode();
      dialogs.logged = chosen;
    } else if (selected) desktop.openLogTimeWindow(selected);
  }

  async function confirmDeletion(deleted: readonly LiveTimer[]): Promise<boolean> {
    await leaveCompactMode();
    const { title, message } = timerDeleteConfirmation(deleted);
    return useAlert().showConfirm(message, { title, confirmText: 'Delete', isDanger: true });
  }

  async function deleteTimer(timer: LiveTimer): Promise<void> {
    if (await confirmDeletion([timer])) await timers.deleteTimer(timer._id, true);
  }

  async function deleteSelected(): Promise<void> {
    const deleted = timers.selectedTimers.map((timer) => ({ ...timer }));
    const accountUuid = accounts.currentAccount?.uuid;
    if (!deleted.length || !(await confirmDeletion(deleted))) return;
    // Another window may have gone on to another account while the question stood.
    if (accounts.currentAccount?.uuid !== accountUuid) return;
    await Promise.all(deleted.map(({ _id }) => timers.deleteTimer(_id, true)));
  }

  async function openSummary(): Promise<void> {
    await leaveCompactMode();
    dialogs.isSummaryOpen = true;
  }

  return {
    dialogs,
    addTimer,
    editTimer: (timer: LiveTimer): void => openTimerForm(timer),
    closeTimerForm(closed: TimerForm): void {
      dialogs.timerForms = dialogs.timerForms.filter((form) => form !== closed);
    },
    logTime,
    logTimer: (timer: LiveTimer): void => desktop.openLogTimeWindow({ ...timer }),
    deleteTimer,
    deleteSelected,

    async importTasks(): Promise<void> {
      await leaveCompactMode();
      dialogs.isImporting = true;
    },

    openSummary,
    /** Asked for while this page wasn't there, or didn't listen yet. */
    async openPendingSummary(): Promise<void> {
      const isPending = await desktop.takePendingTimeSummary().catch(() => false);
      if (isPending) await openSummary();
    },
  };
}
