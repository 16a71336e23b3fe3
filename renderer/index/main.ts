import { markWhileHidden } from '@shared/page/hidden-mark';
import { tellOfTypedInput } from '@shared/page/hold-typed-input';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import App from './App.vue';
import './timer-window.css';
import { goByWindow } from './window-seen';

const { desktop } = window;

async function loadAppFlags(): Promise<void> {
  const flags = desktop.getAppFlags().catch(() => null);
  // The first look into the window's memory takes long, and would hold the list up later.
  void localStorage.length;
  window.__APP_FLAGS__ = (await flags) ?? {};
}

goByWindow();
markWhileHidden();
tellOfTypedInput();
void startWindowPage({
  root: App,
  logName: 'TimerApp',
  title: 'Lumivane Desktop',
  close: desktop.closeWindow,
  load: loadAppFlags,
});
