import type { LogLevel } from '@common/logging/records';
import type { AppPromptIcon, AppPromptOptions } from '@common/prompt/records';
import { showNotification } from '@main/shared/notifications';
import { focusAppPrompt } from '@main/shared/prompt';
import { whenTypingRests } from '@main/shared/typing-rest';
import type { BrowserWindow } from 'electron';

import { withoutDirectionMarks } from '../files/file-names';
import type { EditorDependencies } from './dependencies';
import { redactPaths } from './redact-paths';

interface Question {
  title: string;
  body: string;
  confirmLabel: string;
  icon?: AppPromptIcon;
  /** Somebody who presses Enter without reading cancels. */
  isRisky?: boolean;
  /** The page whose link leads to it. */
  askedBy?: number;
  /** It follows a link, not the answer to another question. */
  unasked?: boolean;
}

/** How the editor speaks: to the log, and to the person. */
export interface EditorTools {
  /** Messages are fixed texts; paths in the data are taken out. */
  log(level: LogLevel, message: string, data?: Record<string, unknown>): void;
  notify(title: string, body: string): void;
  /** Only the confirming button counts as yes. */
  confirm(question: Question): Promise<boolean>;
  /** Whoever presses again may not see the question that the first press led to. */
  showOpenQuestion(): Promise<void>;
  /** Answers whether the first button was pressed. */
  ask(question: AppPromptOptions, parent: BrowserWindow | null): Promise<boolean>;
}

export function createTools(dependencies: EditorDependencies): EditorTools {
  const { logger, getDialogParent, prompt, showWindow } = dependencies;
  return {
    log(level, message, data) {
      const values = Object.entries(data ?? {}).map(([name, value]) => [
        name,
        typeof value === 'string' ? redactPaths(value) : value,
      ]);
      logger.log(level, 'DocumentEditor', message, data && Object.fromEntries(values));
    },
    notify(title, body) {
      try {
        const texts = { title: withoutDirectionMarks(title), body: withoutDirectionMarks(body) };
        showNotification(texts, () => showWindow());
      } catch {
        // The window says the same.
      }
    },
    async confirm({ title, body, confirmLabel, icon = 'document', isRisky, askedBy, unasked }) {
      const answer = await prompt({
        icon,
        title,
        body,
        buttons: [
          { label: confirmLabel, kind: 'primary' },
          { label: 'Cancel', kind: 'secondary' },
        ],
        defaultId: isRisky ? 1 : 0,
        cancelId: 1,
        parent: getDialogParent,
        askedBy,
        unasked,
        mayTakeFront: true,
      });
      return answer === 0;
    },
    async showOpenQuestion() {
      if (await whenTypingRests({ mayTakeFront: true })) focusAppPrompt();
    },
    ask: async (question, parent) => (await prompt({ ...question, parent })) === 0,
  };
}
