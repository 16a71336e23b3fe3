import { access, constants } from 'node:fs/promises';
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
