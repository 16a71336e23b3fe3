import { app } from 'electron';

// Every clicked link is a second launch. It hands its arguments to the running app and must load
// nothing more: two apps would write over each other's changes in the database. In the sandbox of
// the Mac App Store the app could neither see other apps' windows nor keep itself up to date.
if (!process.mas && app.requestSingleInstanceLock()) {
  void Promise.all([import('./shell/lifecycle/start/start-up'), import('./ipc')]).then(
    ([{ startApp }, { registerIpcHandlers }]) => startApp(registerIpcHandlers),
  );
} else {
  app.quit();
}
