import { aiErrorMessage } from '@common/ai/errors';
import { storeToRefs } from 'pinia';
import { useAIStore } from './ai-store';
import { askAI, rewriteWithAI } from './ask-ai';

/** Everything that a window with AI controls needs. */
export function useAIWriting() {
  const store = useAIStore();
  void store.ensureLoaded();
  const { aiAvailable, creditsExhausted, resetAt } = storeToRefs(store);
  return { askAI, rewriteWithAI, aiErrorMessage, aiAvailable, creditsExhausted, resetAt };
}
