/** How many files of the account the document editor has open; 0 when it can't tell. */
export async function countOpenFiles(accountUuid: string): Promise<number> {
  try {
    const { entries } = await window.desktop.documentEditor.getState();
    return entries.filter((entry) => entry.accountUuid === accountUuid).length;
  } catch {
    return 0;
  }
}

export function removalQuestion(siteName: string, openFiles: number): string {
  const question =
    `Remove "${siteName}" from this app? You'll be signed out of it here, and its timers, saved ` +
    'tabs, and Time Assistant suggestions and edits will be removed from this computer. Timers ' +
    'not synced to Lumivane are lost. Nothing is deleted from Lumivane.';
  if (!openFiles) return question;
  const files =
    openFiles === 1 ? '1 file from this site is' : `${openFiles} files from this site are`;
  return (
    `${question} ${files} being edited in the Document Editor. ` +
    'Their changes stop uploading until you sign in to it again.'
  );
}
