import { siteNameOf } from '@common/accounts/names';
import { useAccountStore } from '@shared/accounts/account-store';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useTimerStore, type AccountSwitchPause } from '@shared/timers/timer-store';
import { computed, onScopeDispose, ref, watch } from 'vue';
import { useTimerOverReload } from './timer-over-reload';

const PAUSE_TOAST_MS = 6000;

/** Keeps the list on the timers of the current account, those of the service included. */
export function useAccountTimers() {
  const accounts = useAccountStore();
  const timers = useTimerStore();
  const reload = useTimerOverReload();
  const isRetrying = ref(false);
  /** More than one when accounts are changed quickly. */
  const loads = ref(0);
  /** By account, the timer that was paused when it was left. */
  const pausedTimers = new Map<string, string | undefined>();

  async function loadServiceTimers(): Promise<void> {
    const running = await timers.loadSyncedTimers(accounts);
    const chosen = timers.selectedTimerId;
    const hasChosen = timers.hasChosenTimers();
    if (running) await timers.activateRunningTimer(running);
    // Whoever chose a timer meanwhile, be it the one that was marked, goes on with that one.
    if (hasChosen) timers.selectedTimerId = chosen;
    else select(running);
  }

  async function load(accountUuid: string | undefined): Promise<void> {
    loads.value += 1;
    await loadTimersOf(accountUuid).finally(() => (loads.value -= 1));
  }

  async function loadTimersOf(accountUuid: string | undefined): Promise<void> {
    const shown = timers.listAccount();
    if (accountUuid) {
      // A change that this page made itself has loaded them.
      if (shown !== accountUuid) await timers.loadTimers(accountUuid);
      await reload.goOn();
      select(null);
      await loadServiceTimers();
    } else if (shown) await timers.loadTimers();
  }

  /** Marks the timer that runs, or any, so that the large button has something to start. */
  function select(running: string | null): void {
    const [first] = timers.timers;
    const chosen = timers.selectedTimer;
    // What was started here since the service's timer goes on, and stays the chosen one.
    const isStarted = chosen && (chosen.active || timers.isWaiting(chosen._id));
    const timer = isStarted ? chosen : timers.timers.find(({ _id }) => _id === running);
    if (timer) void timers.preselectTimer(timer);
    else if (!timers.selectedTimer && first) {
      const paused = pausedTimers.get(timers.listAccount() ?? '');
      void timers.preselectTimer(timers.timers.find(({ _id }) => _id === paused) ?? first);
    }
  }

  function tellOfPause({ timers: paused, accountUuid }: AccountSwitchPause): void {
    const account = accounts.accounts.find(({ uuid }) => uuid === accountUuid);
    const site = account && siteNameOf(account);
    const [first] = paused;
    pausedTimers.set(accountUuid, first?._id);
    const name = first?.name ? `‘${first.name}’` : 'your timer';
    const what = paused.length === 1 ? name : `${paused.length} timers`;
    const message = `Paused ${what}${site ? ` in ${site}` : ''}`;
    useToasts().info(message, { duration: PAUSE_TOAST_MS });
  }

  onScopeDispose(timers.onAccountSwitchPaused(tellOfPause));

  return {
    isRetrying,
    isLoading: computed(() => loads.value > 0),

    /** Loads them, and from then on whenever another account becomes the current one. */
    async follow(): Promise<void> {
      const current = () => (accounts.isChanging ? null : accounts.currentAccount?.uuid);
      watch(current, (uuid) => void (uuid !== null && load(uuid)));
      await load(accounts.currentAccount?.uuid);
    },

    async retry(): Promise<void> {
      if (isRetrying.value) return;
      isRetrying.value = true;
      // After some minutes without a line its page has given up.
      if (!timers.websocketAuthenticated) window.desktop.websocketConnect();
      try {
        await loadServiceTimers();
      } finally {
        isRetrying.value = false;
      }
    },
  };
}
