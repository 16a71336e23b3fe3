import { webContents, type Session } from 'electron';

/** Waits until no page lives in the session, however long people leave one open. */
export async function untilUnused(session: Session): Promise<void> {
  const pages = webContents.getAllWebContents().filter((page) => page.session === session);
  if (pages.length === 0) return;
  await Promise.all(
    pages.map((page) => new Promise<void>((resolve) => page.once('destroyed', () => resolve()))),
  );
  // One of them may have opened another.
  await untilUnused(session);
}
