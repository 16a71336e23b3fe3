import type {
  LoggedDetails,
  MergeAroundLogged,
  SuggestionChanges,
  Unmerge,
} from '@common/time-assistant/records/edits';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';

/** Whose day, and which: what an edit is made on. */
export interface DayContext {
  /** "YYYY-MM-DD". */
  date: string;
  accountUuid: string | null;
}

interface DayEditInputs {
  /** The day that an edit goes to when the caller names none. */
  currentDay: () => Promise<DayContext>;
  loadTimeline: () => Promise<void>;
}

/** What the person does to the suggestions and work blocks of a day. */
export function createDayEdits({ currentDay, loadTimeline }: DayEditInputs) {
  /**
   * Makes an edit and shows what came of it. `send` answers nothing where the bridge lacks the
   * operation; then nothing happens.
   */
  async function edit<Answer>(
    context: DayContext | null | undefined,
    send: (date: string, accountUuid: string | null) => Promise<Answer> | undefined,
  ): Promise<Answer | null> {
    const { date, accountUuid } = context ?? (await currentDay());
    const sent = send(date, accountUuid);
    if (!sent) return null;
    const answer = await sent;
    await loadTimeline();
    return answer;
  }

  /**
   * Notes the time log that a suggestion became. Give its `startTime` and `endTime` of when the person
   * began: what was recorded since is then suggested anew.
   */
  async function acceptSuggestion(
    id: string,
    details: LoggedDetails,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().acceptSuggestion?.(id, date, accountUuid, toPlain(details)),
    );
  }

  /*
   * These two follow each other in numbers, when the day's time logs are compared with it or many
   * suggestions are logged together. So they load nothing: the caller does, once after the last.
   */

  async function linkSuggestion(
    id: string,
    details: LoggedDetails,
    { date, accountUuid }: DayContext,
  ): Promise<void> {
    await pageBridge().acceptSuggestion?.(id, date, accountUuid, toPlain(details));
  }

  async function revertLoggedSuggestion(id: string, context?: DayContext | null): Promise<void> {
    const { date, accountUuid } = context ?? (await currentDay());
    await pageBridge().revertLoggedSuggestion?.(id, date, accountUuid);
  }

  async function discardSuggestion(id: string, context?: DayContext | null): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().discardSuggestion?.(id, date, accountUuid),
    );
  }

  async function restoreSuggestion(id: string, context?: DayContext | null): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().restoreSuggestion?.(id, date, accountUuid),
    );
  }

  async function updateSuggestion(
    id: string,
    updates: SuggestionChanges,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().updateSuggestion?.(id, date, accountUuid, toPlain(updates)),
    );
  }

  async function splitSuggestion(
    id: string,
    atMs: number,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().splitSuggestion?.(id, atMs, date, accountUuid),
    );
  }

  async function splitWorkBlock(
    blockId: string,
    atMs: number,
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().splitWorkBlock?.(blockId, atMs, date, accountUuid),
    );
  }

  async function mergeWorkBlocks(
    blockIds: readonly string[],
    context?: DayContext | null,
  ): Promise<void> {
    await edit(context, (date, accountUuid) =>
      pageBridge().mergeWorkBlocks?.([...blockIds], date, accountUuid),
    );
  }

  const mergeWorkBlocksAroundLogged = (
    blockIds: readonly string[],
    context?: DayContext | null,
  ): Promise<MergeAroundLogged | null> =>
    edit(context, (date, accountUuid) =>
      pageBridge().mergeWorkBlocksAroundLogged?.([...blockIds], date, accountUuid),
    );

  const unmergeSuggestion = (id: string, context?: DayContext | null): Promise<Unmerge | null> =>
    edit(context, (date, accountUuid) => pageBridge().unmergeSuggestion?.(id, date, accountUuid));

  /** Answers the ids that changed. */
  async function setSuggestionsHidden(
    ids: readonly string[],
    hidden: boolean,
    context?: DayContext | null,
  ): Promise<string[]> {
    if (!ids.length) return [];
    const changed = await edit(context, (date, accountUuid) =>
      pageBridge().setSuggestionsHidden?.([...ids], hidden, date, accountUuid),
    );
    return changed ?? [];
  }

  return {
    acceptSuggestion,
    linkSuggestion,
    revertLoggedSuggestion,
    discardSuggestion,
    restoreSuggestion,
    updateSuggestion,
    splitSuggestion,
    splitWorkBlock,
    mergeWorkBlocks,
    mergeWorkBlocksAroundLogged,
    unmergeSuggestion,
    setSuggestionsHidden,
  };
}
