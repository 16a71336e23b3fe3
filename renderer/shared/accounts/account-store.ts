import { accountChangeOf } from '@common/accounts/account-change';
import { isAccountOfPerson, isSameAccount, singleIdQuery } from '@common/accounts/identity';
import { FALLBACK_FORMATS, isCompleteLocalisation } from '@common/accounts/localisation';
import type {
  AccountEdit,
  AccountPreferences,
  AccountQuery,
  AccountRecord,
  NewAccount,
} from '@common/accounts/records';
import { isIdSet } from '@common/service/ids';
import { pageBridge } from '@shared/page/page-bridge';
import { pause } from '@shared/page/pause';
import { toPlain } from '@shared/page/to-plain';
import { useLogger } from '@shared/page/useLogger';
import { useSettingsStore } from '@shared/settings/settings-store';
import { defineStore } from 'pinia';
import { computed, ref, watch } from 'vue';
import { accountTimers } from './account-timers';
import { getBranding, getLocalisation } from './site-profile';

/** Then the account is shown with what was known of it: its site may hang. */
const SITE_LIMIT_MS = 2000;

/**
 * The stored accounts and the one that this page works for. A loud change of the current account
 * is the user's choice: it is saved, brought up to date and announced to the main process, which
 * tells the other windows. They follow with a silent change.
 */
export const useAccountStore = defineStore('account', () => {
  const accounts = ref<AccountRecord[]>([]);
  const currentAccount = ref<AccountRecord | null>(null);
  /** The last account that a loud change made current. */
  const accountToSelect = ref<string | null>(null);
  /** While set, the next change of the current account is silent. */
  const silentMode = ref(false);
  /** Loud changes under way, each of which also loads its account's timers. */
  const changesUnderWay = ref(0);
  const hasAccounts = computed(() => accounts.value.length > 0);
  const settings = useSettingsStore();

  window.__API_ACCOUNT_STORE__ = {
    get currentAccount() {
      return currentAccount.value;
    },
  };

  // At once, so that a silent change is known as such before anything else arms or clears the flag.
  watch(
    currentAccount,
    (account, previous) => {
      if (isSameAccount(account, previous)) return;
      if (account) void onAccountChanged(account);
      else window.desktop.channels.send('all-accounts-deleted');
    },
    { flush: 'sync' },
  );

  const isCurrent = (account: AccountRecord) => isSameAccount(account, currentAccount.value);
  const listed = (_id: string) => accounts.value.find((account) => account._id === _id);

  async function onAccountChanged(account: AccountRecord): Promise<void> {
    try {
      if (!silentMode.value) await makeKnown(account);
    } catch (error) {
      console.error('[AccountStore] Error in onAccountChanged:', error);
    } finally {
      silentMode.value = false;
    }
  }

  async function makeKnown(account: AccountRecord): Promise<void> {
    if (!isIdSet(account.account.installation.id))
      throw new Error('The account has no installation');
    changesUnderWay.value += 1;
    try {
      await takeAppAlong(account);
    } finally {
      changesUnderWay.value -= 1;
    }
  }

  async function takeAppAlong(account: AccountRecord): Promise<void> {
    accountToSelect.value = account.uuid;
    await orLog('save the selected account', selectAtNextStart(account.uuid));
    await Promise.race([updateFromSite(account._id), pause(SITE_LIMIT_MS)]);
    // The user may have gone on to another account meanwhile, whose timers must stay.
    if (isCurrent(account)) {
      await orLog("load the account's timers", accountTimers().loadTimers(account.uuid));
    }
    if (!isCurrent(account)) return;
    const change = accountChangeOf(listed(account._id) ?? account);
    window.desktop.channels.send('account-changed', change);
  }

  /** A step that fails must not leave this page on one account and the app's windows on another. */
  async function orLog(what: string, step: Promise<unknown>): Promise<void> {
    try {
      await step;
    } catch (error) {
      void useLogger().error('AccountStore', `Could not ${what}`, { error: String(error) });
    }
  }

  async function selectAtNextStart(accountUuid: string | null): Promise<void> {
    settings.lastSelectedAccountUuid = accountUuid;
    await settings.saveSingleField('lastSelectedAccountUuid', accountUuid);
  }

  async function loadAccounts(): Promise<AccountRecord[]> {
    const stored = usableAmong(await window.desktop.dbGetAccounts());
    accounts.value = stored;
    if (!stored.length) return stored;
    const wanted = [settings.lastSelectedAccountUuid, accountToSelect.value];
    silentMode.value = true;
    currentAccount.value =
      accounts.value.findLast(({ uuid }) => wanted.includes(uuid)) ?? accounts.value[0] ?? null;
    return stored;
  }

  /** Keeps the current account where it can. */
  async function refreshAccounts({ silent = false } = {}): Promise<void> {
    const stored = await window.desktop.dbGetAccounts();
    if (!Array.isArray(stored)) return;
    accounts.value = usableAmong(stored);
    const before = currentAccount.value;
    const next =
      accounts.value.find(({ uuid }) => uuid === before?.uuid) ??
      accounts.value.find(({ _id }) => _id === before?._id) ??
      accounts.value[0] ??
      null;
    makeCurrent(next, silent);
  }

  function makeCurrent(account: AccountRecord | null, silent: boolean): void {
    if (silent && account && !isCurrent(account)) silentMode.value = true;
    currentAccount.value = account;
  }

  /** Silent changes only this page: nothing is saved, and nobody is told. */
  function setCurrentAccount(account: AccountRecord | null | undefined, silent = false): void {
    if (account) makeCurrent(account, silent);
  }

  /** Stores a signed-in account, or renews the stored one of the same person, and makes it current. */
  async function add(account: NewAccount | null | undefined): Promise<void> {
    if (!account) throw new Error('Error adding account.');
    const { legacyUuid } = account;
    const all = legacyUuid ? await window.desktop.dbGetAccounts() : [];
    const known = all.find((other) => legacyUuid && isAccountOfPerson(other, legacyUuid));
    const stored = known
      ? await window.desktop.dbEditAccount(toPlain({ ...account, _id: known._id }))
      : await window.desktop.dbAddAccount(toPlain(account));
    const place = accounts.value.findIndex(({ _id }) => _id === stored._id);
    accounts.value.splice(place < 0 ? accounts.value.length : place, 1, stored);
    currentAccount.value = listed(stored._id) ?? null;
  }

  /** Removes it from this computer. False when it wasn't stored; its session is the main process's. */
  async function deleteAccount(account: AccountRecord | null | undefined): Promise<boolean> {
    if (!account) return false;
    const { _id, uuid } = account;
    if (uuid) {
      await accountTimers().deleteTimersForAccount(uuid);
      await window.desktop.clearAccountTabState(uuid);
    }
    if ((await window.desktop.dbDeleteById(_id)) !== 1) return false;

    const wasCurrent = isCurrent(account);
    accounts.value = accounts.value.filter((other) => other._id !== _id);
    const first = accounts.value[0] ?? null;
    if (wasCurrent || !first) currentAccount.value = first;
    if (wasCurrent || !first || settings.lastSelectedAccountUuid === uuid) {
      const selected = currentAccount.value ?? first;
      // The account is gone already; that it was the selected one hurts nobody.
      await selectAtNextStart(selected?.uuid ?? null).catch(() => {});
    }
    return true;
  }

  async function updateFromSite(_id: string): Promise<void> {
    await Promise.all([updateAccountExtraInfo(_id), updateAccountBranding(_id)]);
  }

  async function set(account: AccountRecord): Promise<void> {
    await updateFromSite(account._id);
    setCurrentAccount(listed(account._id) ?? account);
  }

  async function updateAccountExtraInfo(_id: string): Promise<void> {
    const account = listed(_id);
    if (!account) return;
    // What an earlier profile said is better than no answer.
    const extra = await getLocalisation(account).catch(() => ({
      ...FALLBACK_FORMATS,
      ...listed(_id)?.extra,
    }));
    await store({ _id, extra });
  }

  async function updateAccountBranding(_id: string): Promise<void> {
    const account = listed(_id);
    const found = account && (await getBranding(account));
    if (!found) return;
    const branding = { logo: found.logo, theme: found.theme };
    await store({ _id, branding });
    if (currentAccount.value?._id !== _id) return;
    // The strip's own page has no such operation.
    pageBridge().sendToTabWindows?.('branding-color-updated', branding.theme?.color ?? null);
  }

  /**
   * What the site said of the account: into the list, where the page's components see it, and into
   * the data store. The site is asked again at the next change of account.
   */
  async function store(edit: AccountEdit): Promise<void> {
    const account = listed(edit._id);
    if (account) Object.assign(account, edit);
    await orLog('save what the site says', window.desktop.dbEditAccount(toPlain(edit)));
  }

  async function getAccount(query: AccountQuery): Promise<AccountRecord | null> {
    const byId = singleIdQuery(query);
    return (byId && (await window.desktop.dbGetAccounts(byId))[0]) ?? null;
  }

  async function checkIfAccountExists(query: AccountQuery): Promise<boolean> {
    return (await getAccount(query)) !== null;
  }

  function accountHasExtraInfo({ extra }: AccountRecord): boolean {
    return isCompleteLocalisation(extra);
  }

  function getAccountPreference<Key extends keyof AccountPreferences>(
    key: Key,
  ): AccountPreferences[Key] | null {
    return currentAccount.value?.preferences?.[key] ?? null;
  }

  async function saveAccountPreference<Key extends keyof AccountPreferences>(
    key: Key,
    value: AccountPreferences[Key],
  ): Promise<void> {
    const account = currentAccount.value;
    if (!account) return;
    account.preferences = { ...account.preferences, [key]: value };
    const { _id, preferences } = account;
    await window.desktop.dbEditAccount(toPlain({ _id, preferences }));
  }

  return {
    accounts,
    currentAccount,
    accountToSelect,
    silentMode,
    isChanging: computed(() => changesUnderWay.value > 0),
    hasAccounts,
    loadAccounts,
    refreshAccounts,
    add,
    deleteAccount,
    setCurrentAccount,
    set,
    updateAccountExtraInfo,
    updateAccountBranding,
    checkIfAccountExists,
    getAccount,
    accountHasExtraInfo,
    getAccountPreference,
    saveAccountPreference,
  };
});

/** One that has lost its id has no session. It is as good as absent until somebody signs in anew. */
function usableAmong(accounts: AccountRecord[]): AccountRecord[] {
  return accounts.filter(({ uuid }) => uuid);
}
