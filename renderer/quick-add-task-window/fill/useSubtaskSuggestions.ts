import { askAI } from '@shared/ai/ask-ai';
import { onScopeDispose, ref, watch } from 'vue';
import type { TaskForm } from '../form/task-form';
import { buildSubtasksPrompt, newSubtasksIn } from './subtask-suggestions';

interface SuggestionOptions {
  form: TaskForm;
  /** The task is sent, or will be by itself. */
  isOnItsWay: () => boolean;
  /** Empty when it isn't known. */
  projectName: () => string;
  appendSubtasks: (lines: string[]) => void;
}

/** The action of "Suggest subtasks", and what becomes of its result. */
export function useSubtaskSuggestions({
  form,
  isOnItsWay,
  projectName,
  appendSubtasks,
}: SuggestionOptions) {
  const suggestionStatus = ref('');
  let request: AbortController | null = null;

  function suggestSubtasks(): Promise<string> {
    suggestionStatus.value = '';
    request = new AbortController();
    const { name, description } = form;
    const prompt = buildSubtasksPrompt({ name, description, projectName: projectName() });
    return askAI(prompt, { signal: request.signal });
  }

  function readSuggestedSubtasks(answer: string): void {
    const existing = form.subtasks.map(({ content }) => content);
    const subtasks = newSubtasksIn(answer, existing);
    if (subtasks.length) appendSubtasks(subtasks);
    else suggestionStatus.value = 'The AI had no new subtasks to suggest.';
  }

  // A late answer would land in a task that is sent already, or in the next one, and one that is still to be
  // sent would stay here as changed.
  watch(isOnItsWay, (isLeaving) => isLeaving && request?.abort());
  onScopeDispose(() => request?.abort());

  return { suggestionStatus, suggestSubtasks, readSuggestedSubtasks };
}
