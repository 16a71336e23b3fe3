import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import { personDisplayName } from '@common/tasks/assignee-names';
import type { AssigneeScope } from '@common/tasks/assignees-page';
import { findUniqueMatch, hasWord, readSubtaskLine, removeWord } from '@common/tasks/subtask-line';
import { withPerson, withTag } from '@common/tasks/subtask-values';
import { newSubtaskDraft, type SubtaskDraft } from '@common/tasks/subtasks';
import type { AccountClient } from '@shared/api/api-client';
import { useLogger } from '@shared/page/useLogger';
import { lookupAssignees, lookupTags } from './lookups';
import { NO_OWNER, type LookupOwner } from './subtask-scope';

/** What the window tells of its form, each time as it is now. */
export interface LineSurroundings {
  rows: () => readonly SubtaskDraft[];
  clientFor: () => AccountClient | null;
  projectId: () => ServiceId | null;
  assigneeScope: () => AssigneeScope;
  dateFormat: () => string;
  lookups?: LookupOwner;
}

export type RowFromLine = (line: string, key?: string) => SubtaskDraft;

/**
 * Turns whole lines (pasted, or written by the AI) into subtasks. Their shortcuts set the fields at
 * once; whom "@" and what "#" mean is asked of the service afterwards.
 */
export function createRowFromLine(form: LineSurroundings): RowFromLine {
  const logger = useLogger();
  const { waitFor, fillIn } = form.lookups ?? NO_OWNER;

  async function matchWords(
    rowKey: string,
    peopleWords: readonly string[],
    tagWords: readonly string[],
  ): Promise<void> {
    const client = form.clientFor();
    const projectId = form.projectId();
    if (!client || !isIdSet(projectId)) return;

    /** The row, as long as nothing has happened that makes the answer worthless. */
    function findRow(word: string): SubtaskDraft | undefined {
      const isSameForm =
        form.clientFor()?.account.uuid === client?.account.uuid &&
        isSameId(form.projectId(), projectId);
      const row = isSameForm ? form.rows().find(({ key }) => key === rowKey) : undefined;
      return row?.status === 'draft' && hasWord(row.content, word) ? row : undefined;
    }

    async function match<Entry>(
      word: string,
      search: (searchTerm: string) => Promise<Entry[]>,
      nameOf: (entry: Entry) => string,
      valuesWith: (row: SubtaskDraft, entry: Entry) => Partial<SubtaskDraft> | null,
    ): Promise<void> {
      try {
        const found = findUniqueMatch(word, await search(word.slice(1)), nameOf);
        const row = findRow(word);
        const values = found && row && valuesWith(row, found);
        if (!values) return;
        fillIn(() => Object.assign(row, values, { content: removeWord(row.content, word) }));
      } catch (error) {
        const kind = word.startsWith('@') ? '@name' : '#tag';
        void logger.warn('QuickAddTask', `Could not look up a pasted ${kind}`, {
          error: String(error),
        });
      }
    }

    for (const word of peopleWords) {
      const search = (searchTerm: string) =>
        lookupAssignees(client, { ...form.assigneeScope(), searchTerm });
      await match(word, search, personDisplayName, withPerson);
    }
    for (const word of tagWords) {
      const search = (searchTerm: string) => lookupTags(client, { projectId, searchTerm });
      await match(word, search, ({ name }) => name, withTag);
    }
  }

  return (line, key) => {
    const { peopleWords, tagWords, ...values } = readSubtaskLine(line, {
      dateFormat: form.dateFormat(),
    });
    const row = newSubtaskDraft(values.content, key === undefined ? values : { ...values, key });
    if (peopleWords.length || tagWords.length) {
      void waitFor(matchWords(row.key, peopleWords, tagWords));
    }
    return row;
  };
}
