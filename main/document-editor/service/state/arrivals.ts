import { digestOf } from '../local-copy';
import type { EditorState } from './editor-state';

/** The app died while a download took a copy's place: finds out which of the two is there. */
export async function finishArrivals(state: EditorState): Promise<void> {
  for (const { id, arriving } of [...state.entries.values()]) {
    if (!arriving) continue;
    const hash = await digestOf(arriving.localPath).catch(() => null);
    const hasArrived = hash === arriving.baseHash;
    state.patch(id, {
      ...(hasArrived && { ...arriving, status: 'synced', error: null, conflict: null }),
      arriving: null,
    });
  }
}
