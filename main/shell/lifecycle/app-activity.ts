import { app } from 'electron';

/** macOS says which app is the active one; elsewhere, and before it has said so, ours counts as it. */
export function followAppActivity(): () => boolean {
  let isActive = true;
  if (process.platform === 'darwin') {
    app.on('did-become-active', () => (isActive = true));
    app.on('did-resign-active', () => (isActive = false));
  }
  return () => isActive;
}
