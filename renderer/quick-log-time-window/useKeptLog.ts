import { isIdSet } from '@common/service/ids';
import { tsToLocalDateStr } from '@common/time/local-day';
import { isSurelyUnlogged } from '@common/time-logging/is-surely-unlogged';
import type { UnconfirmedLog } from '@common/timers/records';
import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { textOf } from '@common/values/text-of';
import { useAccountStore } from '@shared/accounts/account-store';
import { keptLogFields } from '@shared/log-form/kept-log-fields';
import type { LoggedTask, LogTargetChoice } from '@shared/log-form/useLogTarget';
import { useKeptDraft } from '@shared/page/useKeptDraft';
import { unconfirmedLogText } from '@shared/timers/unconfirmed-log';
import { computed, ref, watch, type Ref } from 'vue';
import type { Prefill } from './usePrefill';

/** Raised with each change of `KeptLog`: what another version kept is left out. */
const FORMAT = 1;

interface LogForm {
  minutes: number;
  date: string;
  description: string;
  isBillable: boolean;
}

/** Time that was about to be logged when the app ended. */
interface KeptLog {
  format: typeof FORMAT;
  accountUuid: string | undefined;
  /** From the command palette. */
  line: string;
  form: LogForm;
  projectId: string;
  task: LoggedTask | null;
  /** It was sent, and may be on the service. Earlier versions didn't keep such a log. */
  unconfirmed?: UnconfirmedLog | null;
}

/** What of a kept log can be gone on with; null when another version wrote it. */
function readKeptLog(draft: string, form: LogForm) {
  const stored = parseJson(draft);
  if (!isRecord(stored) || stored.format !== FORMAT) return null;
  return {
    accountUuid: stored.accountUuid,
    line: textOf(stored.line),
    form: keptLogFields(form, stored.form),
    projectId: textOf(stored.projectId),
    task: readKeptTask(stored.task),
    unconfirmed: isUnconfirmedLog(stored.unconfirmed) ? stored.unconfirmed : null,
  };
}

function readKeptTask(task: unknown): LoggedTask | null {
  if (!isRecord(task) || !isIdSet(task.id)) return null;
  return {
    id: task.id,
    name: textOf(task.name),
    projectName: textOf(task.projectName),
    projectId: isIdSet(task.projectId) ? task.projectId : null,
  };
}

const isUnconfirmedLog = (value: unknown): value is UnconfirmedLog =>
  isRecord(value) && typeof value.minutes === 'number' && typeof value.sentAt === 'number';

interface KeptLogOptions {
  form: LogForm;
  choice: LogTargetChoice;
  prefill: Prefill;
  /** What the form says, as one text. */
  state: Readonly<Ref<string>>;
  /** Of time without a date; empty while there is none. */
  dayOfInput: () => string;
  /** What earlier windows left. */
  drafts: readonly string[];
}

/** Keeps what is entered until it is surely logged. */
export function useKeptLog(options: KeptLogOptions) {
  const { form, choice, prefill, state, dayOfInput, drafts } = options;
  const accounts = useAccountStore();
  const notice = ref('');
  const entered = computed(() => prefill.text.value + state.value);
  const nothing = entered.value;
  const waiting = [...drafts];
  const unconfirmed = ref<UnconfirmedLog | null>(null);
  let isLogged = false;

  const draft = useKeptDraft(
    'quickLogTime',
    () => (isLogged || entered.value === nothing ? null : JSON.stringify(currentLog())),
    waiting,
  );

  const currentLog = (): KeptLog => ({
    format: FORMAT,
    accountUuid: accounts.currentAccount?.uuid,
    line: prefill.text.value,
    // "Today" is another day when the app starts again.
    form: { ...form, date: form.date || dayOfInput() || tsToLocalDateStr(Date.now()) },
    projectId: choice.pickedId.value,
    task: choice.task.value,
    unconfirmed: unconfirmed.value,
  });

  watch(entered, () => draft.keepSoon());

  /** Goes on with what the last window left, unless this one is about something else already. */
  function resume(): void {
    if (entered.value !== nothing) return;
    const latest = waiting.shift();
    const kept = latest && readKeptLog(latest, form);
    if (!kept) return;
    prefill.applyPrefill({ text: kept.line });
    const isToday = kept.form.date === tsToLocalDateStr(Date.now());
    Object.assign(form, kept.form, isToday && { date: '' });
    if (kept.accountUuid === accounts.currentAccount?.uuid) {
      choice.pickProject(kept.projectId);
      if (kept.task) choice.setTask(kept.task);
    }
    unconfirmed.value = kept.unconfirmed;
    notice.value = kept.unconfirmed
      ? unconfirmedLogText(kept.unconfirmed)
      : 'The window closed before this time was logged.';
  }

  /** The disk says that the time is on its way: an app that ends before the answer can't tell. */
  async function send(post: () => Promise<unknown>): Promise<void> {
    const earlier = unconfirmed.value;
    unconfirmed.value = { minutes: form.minutes, sentAt: Date.now() };
    await draft.keepForSending();
    try {
      await post();
      isLogged = true;
    } catch (error) {
      if (isSurelyUnlogged(error)) unconfirmed.value = earlier;
      throw error;
    } finally {
      await draft.keepForSending();
    }
  }

  return { draft, notice, unconfirmed, resume, send };
}
