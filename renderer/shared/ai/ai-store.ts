import { aiAvailability, creditsBlockedUntil } from '@common/ai/availability';
import type { AIAccountState, AIState } from '@common/ai/records';
import { isRecord } from '@common/values/is-record';
import { useAccountStore } from '@shared/accounts/account-store';
import { pageBridge } from '@shared/page/page-bridge';
import { defineStore } from 'pinia';
import { computed, effectScope, ref, watch } from 'vue';

/** Whether this page may offer AI. The main process decides and tells every page of a change. */
export const useAIStore = defineStore('ai', () => {
  const accountStore = useAccountStore();
  const loaded = ref(false);
  const policy = ref<AIState['policy']>('on');
  const enabled = ref(true);
  const accounts = ref<AIState['accounts']>({});
  let loading: Promise<void> | null = null;
  let isFollowing = false;

  const currentId = computed(() => accountStore.currentAccount?.uuid ?? null);
  const current = computed(() => entryOf(currentId.value));
  const availability = computed(() => availabilityFor(currentId.value));

  function entryOf(accountUuid: string | null): AIAccountState | null {
    return (accountUuid && accounts.value[accountUuid]) || null;
  }

  function availabilityFor(accountUuid: string | null) {
    if (!loaded.value) return { available: false, reason: 'loading' } as const;
    const [account, state] = [
      entryOf(accountUuid),
      { policy: policy.value, enabled: enabled.value },
    ];
    return aiAvailability({ ...state, account });
  }

  function applyState(state: AIState | null | undefined): void {
    if (!isRecord(state)) return;
    policy.value = state.policy === 'off' ? 'off' : 'on';
    enabled.value = state.enabled !== false;
    accounts.value = isRecord(state.accounts) ? (state.accounts as AIState['accounts']) : {};
    loaded.value = true;
  }

  /** Completes when the first state has been asked for; a call after a failure asks again. */
  function ensureLoaded(): Promise<void> {
    loading ??= load().catch(() => {
      loading = null;
    });
    return loading;
  }

  async function load(): Promise<void> {
    const { aiGetState } = pageBridge();
    if (!aiGetState) return;
    follow();
    applyState(await aiGetState());
  }

  function follow(): void {
    if (isFollowing) return;
    isFollowing = true;
    pageBridge().onAIStateChanged?.(applyState);
    // The control that asked first may go before the page does.
    effectScope(true).run(() => watch(currentId, (id) => void askSite(id), { immediate: true }));
  }

  return {
    loaded,
    policy,
    enabled,
    accounts,
    aiAvailable: computed(() => availability.value.available),
    unavailableReason: computed(() => availability.value.reason),
    policyOff: computed(() => policy.value === 'off'),
    siteOff: computed(() => current.value?.siteOff === true),
    siteOffReason: computed(() => (current.value?.siteOff ? current.value.siteOffReason : null)),
    creditsExhausted: computed(() => current.value?.creditsExhausted === true),
    resetAt: computed(() => current.value?.resetAt ?? null),
    creditsBlockedAt: computed(() => creditsBlockedUntil(current.value, Date.now())),
    availabilityFor,
    applyState,
    ensureLoaded,
  };
});

/** The answer arrives as a new state. */
async function askSite(accountUuid: string | null): Promise<void> {
  if (!accountUuid) return;
  await pageBridge()
    .aiCheckSite?.(accountUuid)
    .catch(() => false);
}
