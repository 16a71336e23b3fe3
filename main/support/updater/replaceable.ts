import { access, constants, stat, statfs } from 'node:fs/promises';
import path from 'node:path';

/** Why the running app can't be replaced, before anything is downloaded for it; null when it can. */
export async function whyNotReplaceable(): Promise<string | null> {
  if (process.platform !== 'linux') return null;
  const { APPIMAGE } = process.env;
  if (!APPIMAGE) return 'APPIMAGE is not defined';
  try {
    await access(path.dirname(APPIMAGE), constants.W_OK);
    return null;
  } catch {
    return "The app's folder can't be written to, so the update couldn't replace it there.";
  }
}

/** The running AppImage stays until the new one lies complete beside it. Null when there is room. */
export async function whyNoRoom(downloadedFile: string | undefined): Promise<string | null> {
  const { APPIMAGE } = process.env;
  if (!APPIMAGE || !downloadedFile) return null;
  try {
    const { size } = await stat(downloadedFile);
    const { bavail, bsize } = await statfs(path.dirname(APPIMAGE));
    return bavail * bsize > size ? null : 'ENOSPC: no room for the update beside the app';
  } catch {
    // The attempt will tell.
    return null;
  }
}
