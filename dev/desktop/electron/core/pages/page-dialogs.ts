import type { EventEmitter } from 'node:events';
import { dialog } from '../../system/dialog';
import { post } from '../channel';
import type { PageChannel } from '../channel';
import { refusableEvent } from '../events';

interface Opening {
  type: 'alert' | 'confirm' | 'prompt' | 'beforeunload';
  message: string;
}

/** Shows a page's `alert` and `confirm` as dialogs, and asks the app before a page holds on. */
export function answerPageDialogs(
  channel: PageChannel,
  events: EventEmitter,
  { isLeaving, stay }: { isLeaving: () => boolean; stay: () => void },
): void {
  const answer = (accept: boolean): void =>
    post(channel, 'Page.handleJavaScriptDialog', { accept });
  channel.on('Page.javascriptDialogOpening', ({ type, message }: Opening) => {
    if (isLeaving()) return answer(true);
    if (type === 'beforeunload') {
      const event = refusableEvent({});
      events.emit('will-prevent-unload', event);
      answer(event.defaultPrevented);
      if (!event.defaultPrevented) stay();
      return;
    }
    // Electron has no `prompt`.
    if (type === 'prompt') return answer(false);
    const buttons = type === 'alert' ? ['OK'] : ['OK', 'Cancel'];
    dialog
      .showMessageBox({ message, buttons })
      .then(({ response }) => answer(response === 0))
      .catch(() => answer(false));
  });
}
