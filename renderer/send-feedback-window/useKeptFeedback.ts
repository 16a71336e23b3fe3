import { isRecord } from '@common/values/is-record';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { computed, watch } from 'vue';

interface KeptFeedbackOptions {
  form: Record<string, string>;
  isSent: () => boolean;
  /** What an earlier window left. */
  drafts: readonly string[];
}

/** Keeps what is written until it is sent or given up, and goes on with what the app's end left behind. */
export function useKeptFeedback({ form, isSent, drafts: [latest = 'null'] }: KeptFeedbackOptions) {
  const kept: unknown = JSON.parse(latest);
  if (isRecord(kept)) Object.assign(form, kept);

  const written = computed(() =>
    !isSent() && Object.values(form).some(Boolean) ? JSON.stringify(form) : null,
  );
  const draft = useKeptDraft('sendFeedback', () => written.value, []);
  watch(written, () => draft.keepSoon());
  return draft;
}
