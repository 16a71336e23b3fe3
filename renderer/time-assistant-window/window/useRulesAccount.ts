import { useAccountStore } from '@shared/accounts/account-store';
import { createLatestOnly } from '@shared/page/latest-only';
import { computed, ref, watch } from 'vue';
import { useGuessRules } from '../rules/useGuessRules';
import { useDayAccount } from '../store/useDayAccount';
import { useTimeAssistantStore } from '../store/time-assistant-store';

/** The account whose rules can be edited beside the day shown, and how many it has. */
export function useRulesAccount() {
  const store = useTimeAssistantStore();
  const accounts = useAccountStore();
  const { rulesVersion, rulesOpen, rulesPrefill, loadRules } = useGuessRules();
  const count = ref(0);
  const counts = createLatestOnly();

  const account = useDayAccount();
  const uuid = computed(() => account.value?.uuid ?? null);
  const name = computed(() => accounts.currentAccount?.account.installation.name ?? '');

  watch(
    [uuid, rulesVersion],
    async ([account]) => {
      const isLatest = counts.start();
      const rules = await loadRules(account).catch(() => []);
      if (isLatest()) count.value = rules.length;
    },
    { immediate: true },
  );
  watch(
    () => accounts.currentAccount?.uuid,
    () => (rulesOpen.value = false),
  );
  watch(rulesOpen, (isOpen) => {
    if (!isOpen) rulesPrefill.value = null;
  });
  watch(rulesVersion, () => void store.loadTimeline());

  return { uuid, name, count };
}
