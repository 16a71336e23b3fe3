import { showNotification } from '@main/shared/notifications';

let isNoted = false;

/** Tells the user, once in a run, that the app goes on without its window. */
export function noteStillRunning(): void {
  if (isNoted) return;
  isNoted = true;
  showNotification({
    title: 'Lumivane Desktop is still running',
    body: 'Files you are editing keep uploading when you save. Open it again from the tray icon.',
  });
}
