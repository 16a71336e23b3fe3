import { EventEmitter } from 'node:events';
import { randomUUID } from 'node:crypto';
import { announceChange, provideControl } from '../../controls';
import { requireReady } from '../core/app/readiness';
import { imageAddress } from './native-image';

export interface ShownNotification {
  id: string;
  title: string;
  body: string;
  icon: string | null;
  silent: boolean;
  actions: string[];
  state: 'shown' | 'closed';
}

declare module '../../controls' {
  interface Controls {
    /** All notifications of this run, in order. */
    'notifications.read': () => ShownNotification[];
    'notifications.click': (id: string) => void;
    'notifications.close': (id: string) => void;
    /** It has been there long enough for the system. */
    'notifications.expire': (id: string) => void;
    'notifications.press': (id: string, actionIndex: number) => void;
    'notifications.setSupported': (supported: boolean) => void;
  }
}

const shown = new Map<string, Notification>();
const records: ShownNotification[] = [];
let supported = true;

export class Notification extends EventEmitter implements Electron.Notification {
  static isSupported(): boolean {
    return supported;
  }

  static getHistory(): Promise<Electron.Notification[]> {
    return Promise.resolve([...shown.values()]);
  }

  static removeAll(): void {
    for (const notification of [...shown.values()]) notification.close();
  }

  readonly id: string;
  readonly groupId: string;
  readonly groupTitle: string;
  title: string;
  subtitle: string;
  body: string;
  silent: boolean;
  hasReply: boolean;
  replyPlaceholder: string;
  sound: string;
  urgency: 'normal' | 'critical' | 'low';
  timeoutType: 'default' | 'never';
  actions: Electron.NotificationAction[];
  closeButtonText: string;
  toastXml: string;
  private readonly icon?: string | Electron.NativeImage;

  constructor(options: Electron.NotificationConstructorOptions = {}) {
    requireReady('Cannot create Notification before app is ready');
    super();
    this.id = options.id ?? randomUUID();
    this.groupId = options.groupId ?? '';
    this.groupTitle = options.groupTitle ?? '';
    this.title = options.title ?? '';
    this.subtitle = options.subtitle ?? '';
    this.body = options.body ?? '';
    this.silent = options.silent ?? false;
    this.hasReply = options.hasReply ?? false;
    this.replyPlaceholder = options.replyPlaceholder ?? '';
    this.sound = options.sound ?? '';
    this.urgency = options.urgency ?? 'normal';
    this.timeoutType = options.timeoutType ?? 'default';
    this.actions = options.actions ?? [];
    this.closeButtonText = options.closeButtonText ?? '';
    this.toastXml = options.toastXml ?? '';
    this.icon = options.icon;
  }

  show(): void {
    if (!supported) {
      setImmediate(() => this.emit('failed', {}, 'Notifications are not supported'));
      return;
    }
    shown.set(this.id, this);
    records.push({
      id: this.id,
      title: this.title,
      body: this.body,
      icon: this.icon ? imageAddress(this.icon) : null,
      silent: this.silent,
      // Only macOS and Windows draw buttons.
      actions: process.platform === 'linux' ? [] : this.actions.map((action) => action.text ?? ''),
      state: 'shown',
    });
    announceChange({ topic: 'notification', detail: { id: this.id } });
    // The system reports it on a later turn, when the caller has hooked its events.
    setImmediate(() => this.emit('show', {}));
  }

  /** The app hears only of what others close. */
  close(): void {
    this.takeAway();
  }

  leave(reason: 'userCanceled' | 'timedOut'): void {
    if (this.takeAway()) this.emit('close', { reason });
  }

  private takeAway(): boolean {
    if (!shown.delete(this.id)) return false;
    const record = records.findLast((entry) => entry.id === this.id);
    if (record) record.state = 'closed';
    announceChange({ topic: 'notification', detail: { id: this.id } });
    return true;
  }
}

function shownWith(id: string): Notification {
  const notification = shown.get(id);
  if (!notification) throw new Error(`No notification "${id}" is shown`);
  return notification;
}

provideControl('notifications.read', () => records.map((record) => ({ ...record })));

provideControl('notifications.click', (id) => {
  const notification = shownWith(id);
  notification.emit('click', {});
  notification.leave('userCanceled');
});

provideControl('notifications.close', (id) => shownWith(id).leave('userCanceled'));

provideControl('notifications.expire', (id) => shownWith(id).leave('timedOut'));

provideControl('notifications.press', (id, actionIndex) => {
  const notification = shownWith(id);
  if (process.platform === 'linux' || !notification.actions[actionIndex]) {
    throw new Error(`The notification shows no button ${actionIndex}`);
  }
  notification.emit('action', { actionIndex, selectionIndex: -1 }, actionIndex);
  notification.leave('userCanceled');
});

provideControl('notifications.setSupported', (next) => {
  supported = next;
});
