import { Notification } from '../../system/notification';
import { post } from '../channel';
import type { PageChannel } from '../channel';

const transport = 'tellNotification';

type Told = { id: number; title: string; body: string; icon: string; silent: boolean | null };

interface BindingCall {
  name: string;
  payload: string;
  executionContextId: number;
}

/** Runs in a page before its own scripts, so it may use nothing from outside its own body. */
function reportNotifications(name: string): void {
  const scope = window as unknown as Record<string, ((text: string) => void) | undefined>;
  const tell = scope[name];
  const PageNotification = window.Notification;
  if (!tell || !PageNotification) return;
  delete scope[name];
  const shown: InstanceType<typeof PageNotification>[] = [];
  window.Notification = new Proxy(PageNotification, {
    construct(Real, options: ConstructorParameters<typeof PageNotification>) {
      const notification = new Real(...options);
      const { title, body, icon, silent } = notification;
      const id = shown.push(notification) - 1;
      if (Real.permission === 'granted')
        tell(JSON.stringify({ id, title, body, icon, silent } satisfies Told));
      return notification;
    },
  });
  const worker = window.ServiceWorkerRegistration?.prototype;
  const showNotification = worker?.showNotification;
  if (worker && showNotification) {
    worker.showNotification = async function (title, options = {}) {
      await showNotification.call(this, title, options);
      const { body = '', icon = '', silent = null } = options;
      // Nobody reaches the worker with a press on it.
      tell(JSON.stringify({ id: -1, title, body, icon, silent } satisfies Told));
    };
  }
  Object.defineProperty(window, `${name}Event`, {
    value: (id: number, type: string) => shown[id]?.dispatchEvent(new Event(type)),
  });
}

/**
 * Shows what a page notifies of beside the app's own notifications, as a system does. The browser
 * has no place to show it.
 */
export function showPageNotifications(channel: PageChannel): void {
  const source = `(${reportNotifications.toString()})(${JSON.stringify(transport)})`;
  post(channel, 'Runtime.addBinding', { name: transport });
  post(channel, 'Page.addScriptToEvaluateOnNewDocument', { source });
  channel.on('Runtime.bindingCalled', ({ name, payload, executionContextId }: BindingCall) => {
    if (name !== transport) return;
    const { id, silent, ...texts } = JSON.parse(payload) as Told;
    const notification = new Notification({ ...texts, silent: silent ?? false });
    for (const type of ['click', 'close'] as const) {
      notification.on(type, () => {
        const expression = `${transport}Event(${id}, ${JSON.stringify(type)})`;
        // The page may have gone on meanwhile.
        channel
          .send('Runtime.evaluate', {
            expression,
            contextId: executionContextId,
            userGesture: true,
          })
          .catch(() => undefined);
      });
    }
    notification.show();
  });
}
