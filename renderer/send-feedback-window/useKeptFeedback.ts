import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { fittingFields } from '@shared/page/fitting-fields';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { computed, onScopeDispose, watch } from 'vue';
import { isFeedbackType } from './feedback-types';
import { MAY_HAVE_ARRIVED } from './send-error-text';
import type { Feedback } from './useFeedback';

/** Keeps what is written until it is sent or given up, and goes on with what the app's end left behind. */
export function useKeptFeedback(
  { form, state, sendError, mayHaveArrived, whenSettled }: Feedback,
  /** What an earlier window left. */
  [latest = '']: readonly string[],
) {
  const kept = parseJson(latest);
  if (isRecord(kept)) {
    const { type = '', ...texts } = fittingFields(form, kept);
    Object.assign(form, texts, isFeedbackType(type) && { type });
    mayHaveArrived.value = kept.mayHaveArrived === true;
    if (mayHaveArrived.value) sendError.value = MAY_HAVE_ARRIVED;
  }

  const written = computed(() => {
    if (state.value === 'sent' || !Object.values(form).some(Boolean)) return null;
    const isUncertain = mayHaveArrived.value || state.value === 'sending';
    return JSON.stringify({ ...form, mayHaveArrived: isUncertain });
  });
  const draft = useKeptDraft('sendFeedback', () => written.value, []);
  watch(written, () => draft.keepSoon());
  // What still arrives while the app quits mustn't come back as if it had not.
  const keepAfterSending = () => whenSettled().then(draft.keep);
  onScopeDispose(saveBeforeQuit(keepAfterSending));
  return draft;
}
