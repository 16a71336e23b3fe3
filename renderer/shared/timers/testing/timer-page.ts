import type { ApiReply, ApiRequest } from '@common/requests/records';
import type { TimerQuery, TimerRecord } from '@common/timers/records';
import { createTestBridge } from '@shared/testing/bridge';
import { accountRecord } from '@shared/testing/records';
import { createPinia, setActivePinia } from 'pinia';
import { vi } from 'vitest';
import { effectScope } from 'vue';
import type { useTimerStore } from '../timer-store';

const DISK_MS = 2;
const LOADING_STEP_MS = 100;
const LONGEST_LOADING_MS = 40_000;

interface TimerPageOptions {
  /** The stored timers, by id. */
  documents: Map<string, TimerRecord>;
  account: string;
  send: (request: ApiRequest) => Promise<ApiReply>;
}

export type TimerPage = Awaited<ReturnType<typeof openTimerPage>>;

/** The stores of the Timer's page, which count the timers and follow the service, on a played clock. */
export async function openTimerPage({ documents, account, send }: TimerPageOptions) {
  // Each page has modules of its own, and so knows nothing of what the one before it did.
  vi.resetModules();
  sessionStorage.clear();
  const [
    { useAccountStore },
    timerStore,
    { useAccountTimers },
    { useBulkLog },
    { prepareNewTimer, commitNewTimer },
    { lostAnswers },
    { createOnService },
  ] = await Promise.all([
    import('@shared/accounts/account-store'),
    import('../timer-store'),
    import('../../../index/useAccountTimers'),
    import('../../../index/bulk-log/useBulkLog'),
    import('../new-timer/prepare-new-timer'),
    import('../service/lost-answers'),
    import('../../../index/timer-dialog/create-on-service'),
  ]);
  setActivePinia(createPinia());
  createTestBridge({ ...diskOf(documents), apiRequest: send });
  const accounts = useAccountStore();
  accounts.accounts = [accountRecord('a'), accountRecord('b')];
  accounts.setCurrentAccount(accountRecord(account), true);
  const store: ReturnType<typeof useTimerStore> = timerStore.useTimerStore();
  store.allowAutoSave();
  const scope = effectScope(true);

  return {
    store,
    accounts,
    named: (name: string) => store.timers.find((timer) => timer.name === name),

    async load(): Promise<void> {
      const loaded = scope.run(() => {
        const timers = useAccountTimers();
        lostAnswers.follow(() => store.requestSyncedTimersRefresh(accounts, 'answer lost'));
        return timers.follow().then(() => true);
      });
      const passTime = () => vi.advanceTimersByTimeAsync(LOADING_STEP_MS).then(() => false);
      let isLoaded: boolean | undefined = false;
      for (let passed = 0; !isLoaded && passed < LONGEST_LOADING_MS; passed += LOADING_STEP_MS) {
        isLoaded = await Promise.race([loaded, passTime()]);
      }
    },

    /** As the form for a new timer does, on a task of that name. */
    async addSyncedTimer(name: string): Promise<void> {
      const task = { id: Number(name), content: name, 'project-id': 2 };
      const uuid = accounts.currentAccount?.uuid ?? '';
      const plan = await prepareNewTimer({
        form: { name, time: 0, task, description: '', autoStart: false, syncWithLumivane: true },
        existingTimers: store.timers,
        accountUuid: uuid,
        account: accountRecord(uuid),
        followCreation: store.followCreation,
        showAlert: async () => {},
      });
      if (plan) await commitNewTimer(store, plan);
    },

    putOnService: ({ _id }: TimerRecord) => createOnService(store, _id),

    /** Logs it, which resets or deletes it. */
    async logTimer(timer: TimerRecord, resetsTimers: boolean): Promise<void> {
      await scope.run(() => {
        const { options, log } = useBulkLog([{ ...timer }], () => {});
        Object.assign(options, { resetsTimers, marksComplete: false });
        return log();
      });
    },

    close: () => scope.stop(),
  };
}

/** Documents are copied on their way, and take a moment. */
function diskOf(documents: Map<string, TimerRecord>) {
  const soon = () => new Promise((resolve) => setTimeout(resolve, DISK_MS));
  const change = ({ _id, ...fields }: Partial<TimerRecord>): number => {
    const document = documents.get(_id ?? '');
    Object.assign(document ?? {}, structuredClone(fields));
    return document ? 1 : 0;
  };
  return {
    async dbLoadTimers({ _id, uuid }: TimerQuery = {}): Promise<TimerRecord[]> {
      await soon();
      const found = [...documents.values()].filter(
        (timer) => (!_id || timer._id === _id) && (!uuid || timer.uuid === uuid),
      );
      return structuredClone(found);
    },
    async dbAddTimer(timer: Partial<TimerRecord>): Promise<TimerRecord> {
      await soon();
      const document = structuredClone(timer) as TimerRecord;
      documents.set(document._id, document);
      return document;
    },
    async dbEditTimer(timer: Partial<TimerRecord>): Promise<number> {
      await soon();
      return change(timer);
    },
    async dbSaveTimers(timers: Partial<TimerRecord>[] = []): Promise<void> {
      await soon();
      timers.forEach(change);
    },
    async dbDeleteById(id: string): Promise<number> {
      await soon();
      return Number(documents.delete(id));
    },
  };
}
