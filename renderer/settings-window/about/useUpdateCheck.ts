import { pageBridge } from '@shared/page/page-bridge';
import { onScopeDispose, ref } from 'vue';

const RESULT_FOR_MS = 5000;
const FAILED = "Couldn't check for updates. Try again later.";

/** What this version offers to become, and a check for it. */
export function useUpdateCheck(isManaged: () => boolean) {
  const page = pageBridge();
  const offered = ref<string | null>(null);
  const isChecking = ref(false);
  /** Stands on the button for a moment. */
  const result = ref('');
  let clearing: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(clearing));

  async function check(): Promise<void> {
    if (!page.checkForUpdates || isChecking.value || isManaged()) return;
    clearTimeout(clearing);
    isChecking.value = true;
    result.value = '';
    offered.value = null;
    const answer = await page.checkForUpdates().catch(() => null);
    if (answer?.status === 'available') offered.value = answer.version;
    else result.value = answer?.status === 'up-to-date' ? 'Up to date' : FAILED;
    isChecking.value = false;
    clearing = setTimeout(() => (result.value = ''), RESULT_FOR_MS);
  }

  return { offered, isChecking, result, check };
}
