import { markWhileHidden } from '@shared/page/hidden-mark';
import { startWindowPage } from '@shared/page/start-window-page';
import '@shared/styles/base.css';
import App from './App.vue';
import './timer-window.css';
import { goByWindow } from './window-seen';

const { desktop } = window;

async function loadAppFlags(): Promise<void> {
  window.__APP_FLAGS__ = (await desktop.getAppFlags().catch(() => null)) ?? {};
}

goByWindow();
markWhileHidden();
void startWindowPage({
  root: App,
  logName: 'TimerApp',
  title: 'Lumivane Desktop',
  close: desktop.closeWindow,
  load: loadAppFlags,
});
