import { app } from 'electron';

// Every clicked link is a second launch. It hands its arguments to the running app and must load
// nothing more: two apps would write over each other's changes in the database.
if (app.requestSingleInstanceLock()) {
  void import('./shell/lifecycle/start-up').then(({ startApp }) => startApp());
} else {
  app.quit();
}
