import type {
  ArchivedNote,
  CursorPosition,
  NoteArchiveList,
  NoteArchiveResult,
  NoteLoadResult,
  NoteOwner,
  NotepadExport,
  NotepadLinkedResource,
  WrittenNote,
} from '../notepad/records';
import type { Outcome } from '../shell/records';
import { request, typed } from './operation';

type ArchivedNoteRef = NoteOwner & { archivePath: string };

/** The notepad's files. */
export const notepad = {
  saveNotepad: request('save-notepad', typed<(note: WrittenNote) => Outcome>()),
  loadNotepad: request('load-notepad', typed<(owner: NoteOwner) => NoteLoadResult>()),
  saveNotepadScrollPosition: request(
    'save-notepad-scroll-position',
    typed<(position: NoteOwner & { scrollTop: number }) => { success: boolean }>(),
  ),
  getNotepadScrollPosition: request(
    'get-notepad-scroll-position',
    typed<(owner: NoteOwner) => number>(),
  ),
  saveNotepadCursorPosition: request(
    'save-notepad-cursor-position',
    typed<(cursor: NoteOwner & { position: CursorPosition }) => { success: boolean }>(),
  ),
  getNotepadCursorPosition: request(
    'get-notepad-cursor-position',
    typed<(owner: NoteOwner) => CursorPosition | null>(),
  ),
  archiveNotepad: request('archive-notepad', typed<(owner: NoteOwner) => NoteArchiveResult>()),
  setAsideUnreadableNotepad: request(
    'notepad-set-aside-unreadable',
    typed<(owner: NoteOwner) => Outcome<{ archivePath: string }>>(),
  ),
  /** Null unlinks. */
  saveNotepadLinkedResource: request(
    'save-notepad-linked-resource',
    typed<
      (link: NoteOwner & { linkedResource: NotepadLinkedResource | null }) => { success: boolean }
    >(),
  ),
  getNotepadLinkedResource: request(
    'get-notepad-linked-resource',
    typed<(owner: NoteOwner) => NotepadLinkedResource | null>(),
  ),
  /** It leaves only when this is on the disk; null once the person knows how it ended. */
  markNotepadExport: request(
    'mark-notepad-export',
    typed<(mark: NoteOwner & { underWay: NotepadExport | null }) => Outcome>(),
  ),
  getMarkedNotepadExport: request(
    'get-marked-notepad-export',
    typed<(owner: NoteOwner) => NotepadExport | null>(),
  ),
  listNotepadArchives: request(
    'list-notepad-archives',
    typed<(owner: NoteOwner) => NoteArchiveList>(),
  ),
  loadNotepadArchive: request(
    'load-notepad-archive',
    typed<(note: ArchivedNoteRef) => ArchivedNote>(),
  ),
  deleteNotepadArchive: request(
    'delete-notepad-archive',
    typed<(note: ArchivedNoteRef) => Outcome>(),
  ),
};
