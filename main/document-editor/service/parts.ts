import type { FileChangeWatcher } from '../files/file-change-watcher';
import type { EntryQueues } from './entry-queues';
import type { EditorState } from './state/editor-state';
import type { StateFile } from './state/state-file';
import type { EditorTiming } from './timing';
import type { EditorTools } from './tools';

/** What the editor's parts are made of. */
export interface EditorParts {
  state: EditorState;
  stateFile: StateFile;
  queues: EntryQueues;
  watcher: FileChangeWatcher;
  tools: EditorTools;
  timing: EditorTiming;
}
