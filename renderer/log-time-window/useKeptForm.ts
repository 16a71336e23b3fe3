import { isRecord } from '@common/values/is-record';
import { useKeptDraft } from '@shared/page/useKeptDraft';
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
  const stored: unknown = JSON.parse(draft);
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

  if (kept) {
    Object.assign(form, kept.entered);
    notice.value = 'The window closed before this time was logged.';
  }

  return { draft, notice, isDirty };
}
