import TimerAppModal from '@shared/kit/controls/TimerAppModal.vue';
import '@shared/styles/base.css';
import { h } from 'vue';
import { startWindowPage } from './start-window-page';

/** Starts a window page that is its frame alone: the title bar with its Close button. */
export function startFramePage(logName: string, title: string, close: () => void): Promise<void> {
  const root = () => h(TimerAppModal, { title, onClose: () => close() });
  return startWindowPage({ root, logName, title, close });
}
