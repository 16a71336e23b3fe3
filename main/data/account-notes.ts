/** Gives an account's notes to its new id. The notepad keeps no notes yet that could move. */
export function moveAccountNotes(_from: string, _to: string): void {}

/** Answers once nothing of the notes waits to be written. */
export function flushAllNotepadMeta(): Promise<void> {
  return Promise.resolve();
}
