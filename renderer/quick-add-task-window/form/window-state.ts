import type { AttachmentItem } from '@common/attachments/records';
import type { CreatedTask } from '../creation/created-task';
import type { ProjectGate } from '../fill/upload-gate';

export type TaskTab = 'details' | 'description' | 'subtasks' | 'files' | 'fields';

/** Fields that a fill can set, in the order in which they are named. */
export type FilledField = 'name' | 'description' | 'priority' | 'dueDate' | 'subtasks';

/** What the window shows around the form. */
export interface WindowState {
  saving: boolean;
  /** Set from the moment the task exists. */
  createdTask: CreatedTask | null;
  activeTab: TaskTab;
  /** Under the name field. */
  nameNotice: string;
  /** Under the tabs. */
  projectNotice: string;
  /** Under the files. */
  attachmentNotice: string;
  /** Beside the buttons, of the task before this one. */
  createdNote: string;
  /** The person has tried to create the task with custom fields that are missing or wrong. */
  showFieldErrors: boolean;
  /** Every file of the task and of its subtasks. */
  attachments: AttachmentItem[];
  /** Whether the chosen project takes files; null until it is known, false when it can't be read. */
  projectGate: ProjectGate | false | null;
  /** The AI still reads a text that the form is to be filled from. */
  isFilling: boolean;
  /** Marked for a moment. */
  aiFilledFields: FilledField[];
}

export const newWindowState = (): WindowState => ({
  saving: false,
  createdTask: null,
  activeTab: 'details',
  nameNotice: '',
  projectNotice: '',
  attachmentNotice: '',
  createdNote: '',
  showFieldErrors: false,
  attachments: [],
  projectGate: null,
  isFilling: false,
  aiFilledFields: [],
});
