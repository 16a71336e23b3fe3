import type { RewriteOption } from '@common/ai/request-bodies';
import { toAIError } from '@common/ai/errors';
import { useLogger } from '@shared/page/useLogger';
import { computed, onScopeDispose, ref } from 'vue';
import { rewriteWithAI } from './ask-ai';
import { UserMessageError } from './user-message-error';

/** Writes a description of what the person did in the time that is being logged. */
export interface ActivityOffer {
  label: string;
  /** What it sends. */
  title: string;
  describe(signal: AbortSignal): Promise<string>;
}

interface DescribedField {
  text(): string;
  setText(text: string): void;
}

interface Written {
  before: string;
  after: string;
  label: string;
}

/** What the AI does with a description, one thing at a time, and how to take it back. */
export function useDescriptionWriting({ text, setText }: DescribedField) {
  const { error: logError } = useLogger();
  const running = ref<AbortController | null>(null);
  const errorText = ref('');
  const noteText = ref('');
  /** Waits for the user, who typed while the AI worked. */
  const proposal = ref('');
  const written = ref<Written | null>(null);
  /** Gone with the next key press. */
  const undoable = computed(() => (written.value?.after === text() ? written.value : null));

  async function run(name: string, work: (signal: AbortSignal) => Promise<void>): Promise<void> {
    if (running.value) return;
    const handle = new AbortController();
    running.value = handle;
    errorText.value = '';
    noteText.value = '';
    try {
      await work(handle.signal);
    } catch (failure) {
      showFailure(name, failure);
    } finally {
      running.value = null;
    }
  }

  function showFailure(name: string, failure: unknown): void {
    if (failure instanceof UserMessageError) {
      errorText.value = failure.message;
      return;
    }
    const { code, status, message } = toAIError(failure);
    if (code === 'aborted') return;
    errorText.value = message;
    void logError('DescriptionField', `${name} failed`, { code, status });
  }

  function apply(after: string, label: string): void {
    written.value = { before: text(), after, label };
    proposal.value = '';
    setText(after);
  }

  onScopeDispose(() => running.value?.abort());

  return {
    isBusy: computed(() => running.value !== null),
    errorText,
    noteText,
    proposal,
    undoable,

    rewrite(option: RewriteOption): Promise<void> {
      const before = text();
      if (!before.trim()) return Promise.resolve();
      return run('Rewrite', async (signal) => {
        const answer = (await rewriteWithAI(option, before, { signal })).trim();
        if (answer === before.trim()) noteText.value = 'No changes suggested.';
        else if (text() === before) apply(answer, 'Rewritten with AI.');
        else proposal.value = answer;
      });
    },

    describe(offer: ActivityOffer): Promise<void> {
      const before = text();
      const label = before.trim()
        ? 'Replaced with a description from your activity.'
        : 'Described from your activity.';
      return run('Describe from activity', async (signal) => {
        const answer = await offer.describe(signal);
        if (text() === before) apply(answer, label);
        else proposal.value = answer;
      });
    },

    replaceWithProposal: () => apply(proposal.value, 'Replaced with AI.'),

    addProposal(): void {
      const before = text().trimEnd();
      apply(before ? `${before}\n${proposal.value}` : proposal.value, 'Added from AI.');
    },

    undo(): void {
      const last = undoable.value;
      if (!last) return;
      written.value = null;
      setText(last.before);
    },
  };
}
