import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { saveBeforeQuit } from '@shared/page/save-before-quit';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { computed, onScopeDispose, watch } from 'vue';

interface KeptFeedbackOptions {
  form: Record<string, string>;
  isSent: () => boolean;
  whenSettled: () => Promise<void>;
  /** What an earlier window left. */
  drafts: readonly string[];
}

/** Keeps what is written until it is sent or given up, and goes on with what the app's end left behind. */
export function useKeptFeedback({
  form,
  isSent,
  whenSettled,
  drafts: [latest = ''],
}: KeptFeedbackOptions) {
  const kept = parseJson(latest);
  if (isRecord(kept)) Object.assign(form, kept);

  const written = computed(() =>
    !isSent() && Object.values(form).some(Boolean) ? JSON.stringify(form) : null,
  );
  const draft = useKeptDraft('sendFeedback', () => written.value, []);
  watch(written, () => draft.keepSoon());
  // What still arrives while the app quits mustn't come back as if it had not.
  const keepAfterSending = () => whenSettled().then(draft.keep);
  onScopeDispose(saveBeforeQuit(keepAfterSending));
  return draft;
}
