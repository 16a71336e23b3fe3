import type {
  DocumentEditorState,
  FolderChoice,
  UploadToastMessage,
} from '../document-editor/records';
import type { Outcome } from '../shell/records';
import { endingEvent, message, request, typed } from './operation';

const entryIdOrNull = ([id]: [entryId?: unknown]): [entryId: string | null] => [
  typeof id === 'string' ? id : null,
];

/** Files being edited, each named by its entry's id. */
export const documentEditor = {
  getState: request('document-editor:get-state', typed<() => DocumentEditorState>()),
  openLocal: request('document-editor:open-local', typed<(entryId: string) => Outcome>()),
  upload: request('document-editor:upload', typed<(entryId: string) => Outcome>()),
  finish: request('document-editor:finish', typed<(entryId: string) => Outcome>()),
  discard: request('document-editor:discard', typed<(entryId: string) => Outcome>()),
  reveal: request('document-editor:reveal', typed<(entryId: string) => Outcome>()),
  resolveConflict: request(
    'document-editor:resolve-conflict',
    typed<(entryId: string, choice: 'upload' | 'download') => Outcome>(),
  ),
  /** Answers the which-file question; no candidate means none of them. */
  choose: request(
    'document-editor:choose',
    typed<(requestId: string, candidateId?: string | null) => Outcome>(),
  ),
  dismissProblem: request('document-editor:dismiss-problem', typed<() => Outcome>()),
  chooseFolder: request('document-editor:choose-folder', typed<() => FolderChoice>()),
  openFolder: request('document-editor:open-folder', typed<() => Outcome>()),
  makeDefaultHandler: request('document-editor:make-default-handler', typed<() => Outcome>()),
  /**
   * Before the choice to turn the editor off is stored: sends what is unsent, or asks the person.
   * False: the editor stays on.
   */
  mayTurnOff: request('document-editor:may-turn-off', typed<() => boolean>()),
  onStateChanged: endingEvent('document-editor:state', typed<DocumentEditorState>()),
  onUploadToast: endingEvent('document-editor:upload-toast', typed<UploadToastMessage>()),
  uploadToastClick: message(
    'document-editor:upload-toast-click',
    typed<(entryId: string | null) => void>(),
    entryIdOrNull,
  ),
  uploadToastClose: message(
    'document-editor:upload-toast-close',
    typed<(entryId: string | null) => void>(),
    entryIdOrNull,
  ),
};

/** Stands beside the group, at the top of the bridge. */
export const documentEditorWindow = {
  openDocumentEditorWindow: message('open-document-editor-window'),
};
