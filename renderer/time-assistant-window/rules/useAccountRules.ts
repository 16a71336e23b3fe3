import { messageOf } from '@common/errors/message-of';
import type { GuessRule, RulePreview } from '@common/time-assistant/records/rules';
import { createLatestOnly } from '@shared/page/latest-only';
import { ref, shallowRef } from 'vue';
import { useGuessRules } from './useGuessRules';

/** Whose rules, and the day whose activity they are tried on. */
interface RulesContext {
  accountUuid: string | null;
  date: string;
}

/** An account's rules in their order. Every change stores the whole list. */
export function useAccountRules(context: () => RulesContext) {
  const { loadRules, saveRules, previewRules } = useGuessRules();
  const rules = shallowRef<readonly GuessRule[]>([]);
  /** By the rules' places. */
  const previews = shallowRef<readonly RulePreview[]>([]);
  const isLoading = ref(false);
  const isSaving = ref(false);
  const loadError = ref('');
  const saveError = ref('');
  const loads = createLatestOnly();
  const looks = createLatestOnly();

  async function show(next: readonly GuessRule[]): Promise<void> {
    rules.value = next;
    const isLatest = looks.start();
    const { date, accountUuid } = context();
    const found = await previewRules(date, accountUuid, next);
    if (isLatest()) previews.value = found;
  }

  async function load(): Promise<void> {
    const isLatest = loads.start();
    isLoading.value = true;
    loadError.value = '';
    saveError.value = '';
    try {
      const loaded = await loadRules(context().accountUuid);
      if (isLatest()) void show(loaded);
    } catch {
      if (!isLatest()) return;
      void show([]);
      loadError.value = "Your rules couldn't be loaded. Close this and try again.";
    } finally {
      if (isLatest()) isLoading.value = false;
    }
  }

  /** Whether the list was stored; if not, it stays as it was. */
  async function save(next: readonly GuessRule[]): Promise<boolean> {
    if (isSaving.value || isLoading.value || loadError.value) return false;
    isSaving.value = true;
    saveError.value = '';
    try {
      void show(await saveRules(context().accountUuid, next));
      return true;
    } catch (error) {
      saveError.value = messageOf(error) || 'The rules could not be saved.';
      return false;
    } finally {
      isSaving.value = false;
    }
  }

  return { rules, previews, isLoading, isSaving, loadError, saveError, load, save };
}

export type AccountRules = ReturnType<typeof useAccountRules>;
