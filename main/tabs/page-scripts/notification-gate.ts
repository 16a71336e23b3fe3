import { pageScript } from './page-script';

/** Begins the console lines by which the gate reports. */
export const NOTIFY_SENTINEL = '__LV_NOTIFY__';
/** For that long a notification counts as shown, whichever tab raises it again. */
export const CLAIM_MS = 6000;

/** What a tab's page may do with its notifications. */
export interface GateFlags {
  isActiveTab: boolean;
  /** The app shows them, under the name of the page's account. */
  notifyThroughApp: boolean;
  /** The page shows them for its account, though another account's tab is in front. */
  speaksForAccount: boolean;
  /**
   * For notifications without a picture of their own: a data address, or "system" where the system
   * shows the app's icon by itself. Pages keep the one they got first when it is left out.
   */
  appIcon?: string;
}

/** Has the pages of all tabs show a notification once. Runs again whenever the flags change. */
export function buildNotificationGate(flags: GateFlags): string {
  return pageScript(gateNotifications, flags, NOTIFY_SENTINEL, CLAIM_MS);
}

interface Gated {
  __lvGated?: true;
}

interface GatedPage {
  __IS_ACTIVE_TAB__: boolean;
  __LV_NOTIFY_THROUGH_APP__: boolean;
  __LV_SPEAKS_FOR_ACCOUNT__: boolean;
  __LV_APP_NOTIFICATION_ICON__?: string;
  Notification?: typeof Notification & Gated;
  ServiceWorkerRegistration?: typeof ServiceWorkerRegistration;
}

type Options = NotificationOptions | null | undefined;

function gateNotifications(flags: GateFlags, sentinel: string, claimMs: number): void {
  // The page's own globals.
  const page = window as unknown as GatedPage;
  page.__IS_ACTIVE_TAB__ = flags.isActiveTab;
  page.__LV_NOTIFY_THROUGH_APP__ = flags.notifyThroughApp;
  page.__LV_SPEAKS_FOR_ACCOUNT__ = flags.speaksForAccount;
  if (flags.appIcon) page.__LV_APP_NOTIFICATION_ICON__ = flags.appIcon;
  const PageNotification = page.Notification;
  if (!PageNotification) return;

  const notifiesItself = (): boolean => page.__IS_ACTIVE_TAB__ || page.__LV_SPEAKS_FOR_ACCOUNT__;

  function report(line: object): void {
    try {
      console.log(sentinel + JSON.stringify(line));
    } catch {
      // The page may have a console of its own making.
    }
  }

  /** False when a page of the account has just shown the same. */
  function claim(title: string, body: string): boolean {
    const name = '__lv_notification_claims__';
    const key = `${title}\u0000${body}`;
    try {
      const now = Date.now();
      const claims = Object.entries<number>(JSON.parse(localStorage.getItem(name) ?? '{}'));
      const recent = claims.filter(([, at]) => Math.abs(now - at) < claimMs);
      if (recent.some(([claimed]) => claimed === key)) return false;
      localStorage.setItem(name, JSON.stringify(Object.fromEntries([...recent, [key, now]])));
    } catch {
      // Without storage the flags alone decide.
    }
    return true;
  }

  function senderAvatar(options: Options): string {
    const avatar: unknown = options?.data?.senderAvatar;
    const isAddress = typeof avatar === 'string' && /^https:\/\//i.test(avatar);
    return isAddress && avatar.length <= 2048 ? avatar : '';
  }

  function withIcon(options: Options): NotificationOptions {
    const avatar = senderAvatar(options);
    if (avatar) return { ...options, icon: avatar };
    const appIcon = page.__LV_APP_NOTIFICATION_ICON__;
    const isFromService = /^lv-\d+-\d+$/.test(options?.tag ?? '');
    if (!appIcon || (options?.icon && !isFromService)) return { ...options };
    return { ...options, icon: appIcon === 'system' ? undefined : appIcon };
  }

  function reasonFor(allowed: boolean, isFromWorker: boolean): string {
    if (isFromWorker) return allowed ? 'shown-sw' : 'suppressed-sw';
    if (allowed) return 'shown';
    return notifiesItself() ? 'claimed-elsewhere' : 'inactive-tab';
  }

  /** Decides whether the page shows the notification, and tells the app. */
  function mayShow(title: string, options: Options, isFromWorker: boolean): boolean {
    const body = String(options?.body ?? '');
    const throughApp =
      page.__LV_NOTIFY_THROUGH_APP__ && page.Notification?.permission === 'granted';
    const allowed = (throughApp || notifiesItself()) && claim(title, body);
    const told = { active: page.__IS_ACTIVE_TAB__, title: title.slice(0, 80) };
    if (allowed && throughApp) {
      const relay = {
        title: title.slice(0, 200),
        body: body.slice(0, 500),
        silent: options?.silent === true,
        avatar: senderAvatar(options),
      };
      report({ shown: true, reason: 'through-app', ...told, relay });
      return false;
    }
    report({ shown: allowed, reason: reasonFor(allowed, isFromWorker), ...told });
    return allowed;
  }

  /** What the page gets in place of a notification that it doesn't show. */
  function silentNotification(title: string, options: NotificationOptions): Notification {
    const nothing = (): void => {};
    const { body = '', tag = '', icon = '', data = null, silent } = options;
    const texts = { title, body, tag, icon, data, silent: silent === true };
    const handlers = { onclick: null, onshow: null, onerror: null, onclose: null };
    const methods = { close: nothing, addEventListener: nothing, removeEventListener: nothing };
    const members = { ...texts, ...handlers, ...methods, dispatchEvent: () => false };
    // The prototype's own members refuse an object that the browser didn't make.
    return Object.create(
      PageNotification?.prototype ?? null,
      Object.getOwnPropertyDescriptors(members),
    );
  }

  if (!PageNotification.__lvGated) {
    PageNotification.__lvGated = true;
    page.Notification = new Proxy(PageNotification, {
      construct(Notification, [name, options]: [unknown, Options]) {
        const title = String(name);
        const shown = withIcon(options);
        if (!mayShow(title, options, false)) return silentNotification(title, shown);
        const notification = new Notification(title, shown);
        if (!page.__IS_ACTIVE_TAB__ && page.__LV_SPEAKS_FOR_ACCOUNT__) {
          notification.addEventListener('click', () => report({ clicked: true }));
        }
        return notification;
      },
    });
  }

  const worker = page.ServiceWorkerRegistration?.prototype;
  const showNotification: (ServiceWorkerRegistration['showNotification'] & Gated) | undefined =
    worker?.showNotification;
  if (!worker || !showNotification || showNotification.__lvGated) return;
  const gated = async function (
    this: ServiceWorkerRegistration,
    title: string,
    options?: NotificationOptions,
  ): Promise<void> {
    if (mayShow(String(title), options, true)) {
      await showNotification.call(this, title, withIcon(options));
    }
  };
  worker.showNotification = Object.assign(gated, { __lvGated: true as const });
}
