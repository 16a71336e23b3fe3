import type { LogLevel } from '@common/logging/records';
import type { AppPromptIcon } from '@common/prompt/records';
import { showNotification } from '@main/shared/notifications';

import type { EditorDependencies } from './dependencies';
import { redactPaths } from './redact-paths';

interface Question {
  title: string;
  body: string;
  confirmLabel: string;
  icon?: AppPromptIcon;
  /** The page whose link leads to it. */
  askedBy?: number;
}

/** How the editor speaks: to the log, and to the person. */
export interface EditorTools {
  /** Messages are fixed texts; paths in the data are taken out. */
  log(level: LogLevel, message: string, data?: Record<string, unknown>): void;
  notify(title: string, body: string): void;
  /** Only the confirming button counts as yes. */
  confirm(question: Question): Promise<boolean>;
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
        showNotification({ title, body }, showWindow);
      } catch {
        // The window says the same.
      }
    },
    async confirm({ title, body, confirmLabel, icon = 'document', askedBy }) {
      const answer = await prompt({
        icon,
        title,
        body,
        buttons: [
          { label: confirmLabel, kind: 'primary' },
          { label: 'Cancel', kind: 'secondary' },
        ],
        defaultId: 0,
        cancelId: 1,
        parent: getDialogParent?.() ?? null,
        askedBy,
      });
      return answer === 0;
    },
  };
}
