import { AIError } from '@common/ai/errors';
import { formatMinutes } from '@common/time/minutes-text';
import { tsToLocalDateStr } from '@common/time/local-day';
import { parseTimeText } from '@common/time-logging/parse-time-text';
import { useAccountStore } from '@shared/accounts/account-store';
import { askAI } from '@shared/ai/ask-ai';
import { useLogger } from '@shared/page/useLogger';
import { computed, ref } from 'vue';
import { buildQuickLogPrompt, readQuickLogAnswer, type QuickLogAIFill } from './quick-log-ai';

const LONGEST_TEXT = 300;

/** What a text from the command palette can fill in. Whatever the person has entered stays. */
interface PrefilledForm {
  minutes: number;
  /** Local "YYYY-MM-DD"; empty is today. */
  date: string;
  description: string;
}

/** Fills a form from the line that was typed into the command palette, by rule and then by AI. */
export function usePrefill(form: PrefilledForm, hasTask: () => boolean) {
  const accounts = useAccountStore();
  const { info } = useLogger();
  const text = ref('');
  const filledFromText = ref<string[]>([]);
  const filledByAI = ref<string[]>([]);
  const wasAITried = ref(false);
  /** Words to look for the task with. */
  const taskQuery = ref('');
  let isDateFromText = false;

  const summary = computed(() => {
    const found = joined(filledFromText.value);
    const foundByAI = joined(filledByAI.value);
    const sentences = [
      found && `Filled in ${found}.`,
      foundByAI && `AI filled in ${foundByAI}. Check before logging.`,
      wasAITried.value && !foundByAI && 'AI found nothing more to fill in.',
    ];
    return sentences.filter(Boolean).join(' ');
  });

  /** The form's empty date means the same as today's. */
  const notToday = (date: string) => (date === tsToLocalDateStr(Date.now()) ? '' : date);

  function applyPrefill(prefill: { text?: unknown } | null): void {
    const given = typeof prefill?.text === 'string' ? prefill.text.trim() : '';
    if (!given) return;
    text.value = given.slice(0, LONGEST_TEXT);
    wasAITried.value = false;
    taskQuery.value = '';
    filledByAI.value = [];
    const filled: string[] = [];
    const { dateFormat } = accounts.currentAccount?.extra ?? {};
    const { minutes, date, dateText } = parseTimeText(text.value, { dateFormat });
    if (minutes && !form.minutes) {
      form.minutes = minutes;
      filled.push(`the duration (${formatMinutes(minutes)})`);
    }
    isDateFromText = date !== null && !form.date;
    if (date && isDateFromText) {
      form.date = notToday(date);
      filled.push(`the date (${dateText})`);
    }
    filledFromText.value = filled;
    const data = { duration: minutes > 0, date: date !== null };
    void info('QuickLogTime', 'Filled in from the command palette', data);
  }

  async function requestAIFill(): Promise<QuickLogAIFill> {
    const sentText = text.value;
    const fill = readQuickLogAnswer(await askAI(buildQuickLogPrompt(sentText)), sentText);
    if (!fill) throw new AIError('failed');
    return fill;
  }

  function applyAIFill(fill: QuickLogAIFill): void {
    if (fill.sentText !== text.value) return;
    wasAITried.value = true;
    const filled: string[] = [];
    if (fill.minutes && !form.minutes) {
      form.minutes = fill.minutes;
      filled.push(`the duration (${formatMinutes(fill.minutes)})`);
    }
    if (fill.date && !form.date && !isDateFromText) {
      form.date = notToday(fill.date);
      if (form.date) filled.push('the date');
    }
    if (fill.description && !form.description.trim()) {
      form.description = fill.description;
      filled.push('the description');
    }
    filledByAI.value = filled;
    if (!hasTask()) taskQuery.value = fill.taskQuery;
    const data = { fields: filled.length, taskQuery: fill.taskQuery !== '' };
    void info('QuickLogTime', 'AI filled in from the command palette', data);
  }

  return { text, summary, wasAITried, taskQuery, applyPrefill, requestAIFill, applyAIFill };
}

export type Prefill = ReturnType<typeof usePrefill>;

const joined = (phrases: readonly string[]): string => phrases.join(' and ');
