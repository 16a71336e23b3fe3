import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { keptLogFields } from '@shared/log-form/kept-log-fields';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { loadUnconfirmedLogs, unconfirmedLogText } from '@shared/timers/unconfirmed-log';
import { computed, ref, watch } from 'vue';
import type { LogTimeForm } from './log-time-form';

/** Raised with each change of `KeptForm`: what another version kept is left out. */
const FORMAT = 1;

/** What somebody had entered for a timer when the app ended. */
interface KeptForm {
  format: typeof FORMAT;
  timerId: string;
  entered: Partial<LogTimeForm>;
}

function readKeptForm(draft: string): KeptForm | null {
  const stored = parseJson(draft);
  return isRecord(stored) && stored.format === FORMAT ? (stored as unknown as KeptForm) : null;
}

interface KeptFormOptions {
  timerId: string;
  form: LogTimeForm;
  /** As the timer filled it. */
  cleanForm: LogTimeForm;
  /** What earlier windows left, each for its timer. This one is taken out. */
  drafts: string[];
}

/** Keeps what is entered until the time is logged, and goes on with what an earlier window left. */
export function useKeptForm({ timerId, form, cleanForm, drafts }: KeptFormOptions) {
  const notice = ref('');
  const entered = computed(() => {
    const isEntered = ([name, value]: [string, unknown]) =>
      value !== cleanForm[name as keyof LogTimeForm];
    return Object.fromEntries(Object.entries(form).filter(isEntered)) as Partial<LogTimeForm>;
  });
  const isDirty = computed(() => Object.keys(entered.value).length > 0);

  const place = drafts.findIndex((draft) => readKeptForm(draft)?.timerId === timerId);
  const [own] = place < 0 ? [] : drafts.splice(place, 1);
  const kept = own === undefined ? null : readKeptForm(own);

  const draft = useKeptDraft(
    'logTime',
    () => {
      const current: KeptForm = { format: FORMAT, timerId, entered: entered.value };
      return isDirty.value ? JSON.stringify(current) : null;
    },
    drafts,
  );
  watch(entered, () => draft.keepSoon());

  /** The app may also have ended while the time was on its way. */
  async function tellWhatBecame(): Promise<void> {
    const logs = await loadUnconfirmedLogs({ _id: timerId }).catch(() => null);
    const sent = logs?.get(timerId);
    notice.value = sent
      ? unconfirmedLogText(sent)
      : 'The window closed before this time was logged.';
  }

  if (kept) {
    Object.assign(form, keptLogFields(form, kept.entered));
    void tellWhatBecame();
  }

  return { draft, notice, isDirty };
}
