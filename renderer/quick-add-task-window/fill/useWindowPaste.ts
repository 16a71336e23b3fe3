import { messageOf } from '@common/errors/message-of';
import { isAcceptedImage, isOfficeContent } from '@shared/markdown-editor/images/accepted-images';
import {
  withSettledImage,
  type ImageUploadOutcome,
} from '@shared/markdown-editor/images/image-uploads';
import { startTextUploads } from '@shared/markdown-editor/images/start-image-upload';
import { useLogger } from '@shared/page/useLogger';
import type { TaskForm } from '../form/task-form';
import type { WindowState } from '../form/window-state';
import { insertText } from '../subtasks/retype';
import { pastedTask } from './pasted-task';
import type { TaskAttachments } from './useTaskAttachments';

/** What a description editor does for images that were uploaded elsewhere. */
interface ImageEditor {
  /** False when it has no such image. */
  settleImage(previewUrl: string, url: string | null): boolean;
}

interface PasteOptions {
  form: TaskForm;
  state: WindowState;
  attachments: TaskAttachments;
  /** The one that is in the page, if any. */
  descriptionEditor: () => ImageEditor | null | undefined;
  appendSubtasks: (lines: string[]) => void;
}

/** What happens to a paste into the task's name, and to the images that it may bring. */
export function useWindowPaste({
  form,
  state,
  attachments,
  descriptionEditor,
  appendSubtasks,
}: PasteOptions) {
  const logger = useLogger();

  /** Pictures go into an empty description, other files to the task; several lines become subtasks. */
  function handleWindowPaste(event: ClipboardEvent): void {
    const { clipboardData, target } = event;
    if (state.saving || state.createdTask || !clipboardData) return;
    const files = isOfficeContent(clipboardData) ? [] : [...clipboardData.files];
    if (files.length) {
      event.preventDefault();
      void takeFiles(files);
    } else if (form.taskType === 'project' && target instanceof HTMLInputElement) {
      const [first, ...others] = pastedTask(clipboardData);
      if (first === undefined) return;
      event.preventDefault();
      insertText(target, first);
      form.name = target.value;
      appendSubtasks(others);
      state.activeTab = 'subtasks';
    }
  }

  async function takeFiles(files: File[]): Promise<void> {
    state.nameNotice = '';
    const images = form.description.trim() ? [] : files.filter(isAcceptedImage);
    const others = files.filter((file) => !images.includes(file));
    if (images.length) describeWith(images);
    if (!others.length) return;
    const refusal = refusalOf(others);
    if (refusal) addNameNotice(refusal);
    else await attach(others, { showsFiles: !images.length });
  }

  /** The editor comes a moment later, and until then the task could be created without them. */
  function describeWith(images: File[]): void {
    form.description = startTextUploads(images, settleDescriptionImage);
    state.activeTab = 'description';
  }

  /** Why files can't be attached; empty when they can. */
  function refusalOf(files: readonly File[]): string {
    const gate = attachments.uploadGate.value;
    if (gate === 'allowed') return '';
    const [first] = files;
    const what =
      files.length === 1 && first ? `"${first.name}" wasn't` : `${files.length} files weren't`;
    if (form.taskType === 'personal') {
      return `${what} attached: only project tasks can have attachments.`;
    }
    if (!form.projectId) return `${what} attached: choose a project first, then paste again.`;
    return gate === 'unknown'
      ? `${what} attached: still checking whether this project takes files. Paste again in a moment.`
      : `${what} attached: this project doesn't accept file uploads.`;
  }

  async function attach(files: File[], { showsFiles }: { showsFiles: boolean }): Promise<void> {
    try {
      await attachments.takeIn(window.desktop.addPastedAttachments(files));
    } catch (error) {
      void logger.error('QuickAddTask', 'Could not add pasted files', { error: messageOf(error) });
      addNameNotice("The pasted file couldn't be attached. Use Attach on the Files tab instead.");
      return;
    }
    addNameNotice(state.attachmentNotice);
    state.attachmentNotice = '';
    if (showsFiles) attachments.showFiles();
  }

  function addNameNotice(sentence: string): void {
    state.nameNotice = [state.nameNotice, sentence].filter(Boolean).join(' ');
  }

  /** For both description editors, when the upload of one of their images has ended. */
  function settleDescriptionImage(outcome: ImageUploadOutcome): void {
    const { previewUrl, url, name } = outcome;
    const isApplied =
      outcome.applied || descriptionEditor()?.settleImage(previewUrl, url) || settleInText(outcome);
    if (url || !isApplied) return;
    addNameNotice(
      `"${name}" couldn't be uploaded, so it was taken out of the description. Try adding it again.`,
    );
  }

  /** The editor is gone with its tab. */
  function settleInText(outcome: ImageUploadOutcome): boolean {
    const { description } = form;
    if (!description.includes(outcome.previewUrl)) return false;
    form.description = withSettledImage(description, outcome);
    return true;
  }

  return { handleWindowPaste, settleDescriptionImage };
}
