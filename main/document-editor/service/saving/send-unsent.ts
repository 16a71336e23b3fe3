import { withinTime, type Ending } from '@main/shared/time-limit';

import type { EditorParts } from '../parts';
import type { Saves } from './saves';
import type { UploadSchedule } from './upload-schedule';

const UPLOADS_LIMIT_MS = 15_000;

/** Sends now what would go up later, because the editor is about to end. What fails is tried once. */
export async function sendUnsent(
  { state, queues }: Pick<EditorParts, 'state' | 'queues'>,
  { saves, schedule }: { saves: Saves; schedule: UploadSchedule },
): Promise<Ending> {
  let isOver = false;
  const send = async (): Promise<void> => {
    await saves.noticeRecent();
    for (const entryId of schedule.waiting()) schedule.startNow(entryId);
    while (queues.isBusy() && !isOver) {
      await queues.idle();
      // Saved while the upload ran.
      await saves.noticeRecent();
      for (const entryId of schedule.waiting()) {
        if (state.entries.get(entryId)?.status === 'changed') schedule.startNow(entryId);
      }
    }
  };
  try {
    return await withinTime(send(), UPLOADS_LIMIT_MS);
  } finally {
    isOver = true;
  }
}
