import { messageOf } from '@common/errors/message-of';
import type { ApiErrorDetails } from '@common/requests/records';
import type { FeedbackContext } from '@common/support/records';
import { isRecord } from '@common/values/is-record';
import { useAccountStore } from '@shared/accounts/account-store';
import { currentClient } from '@shared/accounts/current-client';
import { useLogger } from '@shared/page/useLogger';
import { computed, reactive, ref, watch } from 'vue';
import { feedbackPayload } from './feedback-payload';
import type { FeedbackType } from './feedback-types';
import { MAY_HAVE_ARRIVED, sendErrorText } from './send-error-text';
import { NO_ACCOUNT, useScreenshot } from './useScreenshot';
import { useSignedInPerson } from './useSignedInPerson';

/** A time-out on the way is worded as feedback that may have arrived. */
const TIMEOUT_MS = 60_000;

interface FeedbackOptions {
  /** Has the disk know that the feedback is about to be sent. */
  keepFirst: () => Promise<void>;
}

/** What a person writes, and its way to the current account's site. */
export function useFeedback({ keepFirst }: FeedbackOptions) {
  const accountStore = useAccountStore();
  const logger = useLogger();
  const form = reactive({ type: '' as FeedbackType | '', subject: '', message: '' });
  const state = ref<'editing' | 'sending' | 'sent'>('editing');
  const wasTried = ref(false);
  const sendError = ref('');
  /** It was sent before, and nobody knows whether it arrived. */
  const mayHaveArrived = ref(false);
  const screenshot = useScreenshot(() => state.value === 'editing');
  const person = useSignedInPerson();

  let context: FeedbackContext = {};
  const contextRead = window.desktop.feedbackGetContext().then(
    (answer) => void (context = answer),
    (error: unknown) =>
      logger.error('SendFeedback', 'Could not read the app details', { error: messageOf(error) }),
  );

  const problem = computed(() => {
    if (!form.type) return 'Choose what your feedback is about.';
    if (!form.subject.trim()) return 'Enter a subject.';
    return form.message.trim() ? '' : 'Enter your message.';
  });
  const hasAccount = computed(
    () => !!accountStore.currentAccount?.account.installation?.apiEndPoint,
  );

  let latestTry = Promise.resolve();

  function sendFeedback(): void {
    if (state.value === 'editing' && !screenshot.statusText.value) latestTry = send();
  }

  async function send(): Promise<void> {
    const { type } = form;
    wasTried.value = true;
    sendError.value = '';
    if (!type || problem.value) return;
    const client = currentClient();
    if (!client) {
      sendError.value = NO_ACCOUNT;
      return;
    }
    state.value = 'sending';
    await Promise.all([contextRead, keepFirst()]);
    const { uuid, apiEndPoint: site } = client.account;
    const files = screenshot.refsFor(uuid);
    const payload = feedbackPayload({ ...form, type, context, site, person: person.value, files });
    try {
      await client.post('/feedback.json', payload, { timeoutMs: TIMEOUT_MS }, false);
      state.value = 'sent';
      screenshot.clear();
    } catch (error) {
      const details = (isRecord(error) ? error : {}) as ApiErrorDetails;
      const { status, maybeSaved } = details;
      const data = { status, maybeSaved, error: messageOf(error) };
      void logger.error('SendFeedback', 'Sending feedback failed', data);
      sendError.value = sendErrorText(details);
      mayHaveArrived.value ||= sendError.value === MAY_HAVE_ARRIVED;
      state.value = 'editing';
    }
  }

  watch(
    () => accountStore.currentAccount?.uuid,
    () => (sendError.value = ''),
  );

  return {
    form,
    state,
    screenshot,
    person,
    hasAccount,
    sendError,
    mayHaveArrived,
    /** What the person still has to fill in, once they tried to send. */
    missing: computed(() => (wasTried.value ? problem.value : '')),
    /** The form holds something that closing would lose. */
    isWritten: computed(
      () =>
        state.value !== 'sent' &&
        !!(form.type || form.subject || form.message || screenshot.items.value.length),
    ),
    sendFeedback,
    /** Nothing is on its way any more, whether it arrived or not. */
    whenSettled: () => latestTry,
  };
}

export type Feedback = ReturnType<typeof useFeedback>;
