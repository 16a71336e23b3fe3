import { computed, ref, watch } from 'vue';

interface WaitingForm {
  /** Whether the form is reading something by itself. What failed isn't being read any more. */
  isReading: () => boolean;
  /** What the person has put in, as one text. */
  entered: () => string;
  /** Sends what the form says now, or shows what it lacks. */
  send: () => void;
}

/**
 * Lets people ask for a form before it knows everything. It sends as soon as it has read what it reads
 * by itself, unless they have changed something since: then they haven't asked for what it says now.
 */
export function useSendWhenReady({ isReading, entered, send }: WaitingForm) {
  /** Single questions to the service under way. */
  const lookups = ref(0);
  const askedFor = ref<string | null>(null);
  const isWaiting = computed(() => lookups.value > 0 || isReading());
  const isAwaited = computed(() => askedFor.value !== null && askedFor.value === entered());

  // Last of all that follows from an answer, since that may be another question.
  watch(
    isWaiting,
    (isStillWaiting) => {
      if (isStillWaiting) return;
      const isStillMeant = isAwaited.value;
      askedFor.value = null;
      if (isStillMeant) send();
    },
    { flush: 'post' },
  );

  return {
    /** What was asked for goes as soon as everything is there. */
    isAwaited,

    /** The person wants it sent. */
    ask(): void {
      if (isWaiting.value) askedFor.value = entered();
      else send();
    },

    withdraw(): void {
      askedFor.value = null;
    },

    /** Has the form wait for one question, whatever becomes of it. */
    async waitFor(lookup: Promise<unknown>): Promise<void> {
      lookups.value += 1;
      await lookup.catch(() => {});
      lookups.value -= 1;
    },

    /** Puts into the form what it has read. The person hasn't changed their mind by that. */
    fillIn(change: () => void): void {
      const isStillMeant = isAwaited.value;
      change();
      if (isStillMeant) askedFor.value = entered();
    },
  };
}

export type SendWhenReady = ReturnType<typeof useSendWhenReady>;
