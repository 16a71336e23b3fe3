import type { ArgsOf } from '@common/bridge/by-channel';
import type {
  EventChannel,
  MessageChannel,
  RequestChannel,
  WireEvents,
  WireMessages,
  WireRequests,
} from '@common/bridge/wire';
import { log, loggableUrl } from './logger';
import {
  app,
  ipcMain,
  webContents,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  type WebContents,
  type WebFrameMain,
} from 'electron';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

/** Messages that the main process also raises itself: then there is no event. */
type RaisedInternally = 'open-add-account-window' | 'open-manage-accounts-window';

type EventOf<Channel> = Channel extends RaisedInternally ? IpcMainEvent | null : IpcMainEvent;

type Listener<Channel extends MessageChannel> = (
  event: EventOf<Channel>,
  ...args: ArgsOf<WireMessages, Channel>
) => void | Promise<void>;

/** Answers a page's request. An error that the handler throws is logged and fails the request. */
export function handle<Channel extends RequestChannel>(
  channel: Channel,
  handler: (
    event: IpcMainInvokeEvent,
    ...args: WireRequests[Channel]['args']
  ) => WireRequests[Channel]['result'] | Promise<WireRequests[Channel]['result']>,
): void {
  ipcMain.handle(channel, async (event, ...args) => {
    if (!isFromOwnPage(event)) {
      noteRefusal(channel, event);
      throw new Error('Only the app itself can ask for this.');
    }
    try {
      return await handler(event, ...(args as WireRequests[Channel]['args']));
    } catch (error) {
      // The page may have no use for the reason, or be gone.
      log('ERROR', 'IPC', 'A request could not be answered', { channel, error: String(error) });
      throw error;
    }
  });
}

const internal = new Map<string, ((...args: unknown[]) => void)[]>();

/** Hears a page's message. Several modules may listen on one channel; all are called. */
export function listen<Channel extends MessageChannel>(
  channel: Channel,
  listener: Listener<Channel>,
): void {
  const run = async (event: IpcMainEvent | null, args: unknown[]): Promise<void> => {
    try {
      // What crosses the bridge has the types of its table.
      await listener(event as EventOf<Channel>, ...(args as ArgsOf<WireMessages, Channel>));
    } catch (error) {
      // Nobody waits for a message, and an error that nobody catches would end the app.
      log('ERROR', 'IPC', 'A message could not be handled', { channel, error: String(error) });
    }
  };

  ipcMain.on(channel, (event, ...args) => {
    if (isFromOwnPage(event)) void run(event, args);
    else noteRefusal(channel, event);
  });
  const listeners = internal.get(channel) ?? [];
  internal.set(channel, [...listeners, (...args) => void run(null, args)]);
}

/** The main process's own way to the listeners of a message; pages can't take it. */
export function raiseInternally<Channel extends RaisedInternally>(
  channel: Channel,
  ...args: ArgsOf<WireMessages, Channel>
): void {
  for (const listener of internal.get(channel) ?? []) listener(...args);
}

/** Sends to a page that subscribes to the channel; a page that is gone gets nothing. */
export function sendToPage<Channel extends EventChannel>(
  page: WebContents | null | undefined,
  channel: Channel,
  ...payload: ArgsOf<WireEvents, Channel>
): void {
  if (page && !page.isDestroyed()) page.send(channel, ...payload);
}

/** As `sendToPage`, also for a page that is still on its way and hears nothing before it is loaded. */
export function sendOnceLoaded<Channel extends EventChannel>(
  page: WebContents | null | undefined,
  channel: Channel,
  ...payload: ArgsOf<WireEvents, Channel>
): void {
  if (!page || page.isDestroyed()) return;
  const send = (): void => sendToPage(page, channel, ...payload);
  // With "did-finish-load" it isn't over yet: who waited for that one could have missed it.
  if (page.isLoadingMainFrame() || !page.getURL()) page.once('did-stop-loading', send);
  else send();
}

/** Sends to every page of the app; the service's pages in tabs get nothing. */
export function sendToOwnPages<Channel extends EventChannel>(
  channel: Channel,
  ...payload: ArgsOf<WireEvents, Channel>
): void {
  sendToOtherPages(null, channel, ...payload);
}

/** As `sendToOwnPages`, but for the page that knows already. */
export function sendToOtherPages<Channel extends EventChannel>(
  informed: WebContents | null | undefined,
  channel: Channel,
  ...payload: ArgsOf<WireEvents, Channel>
): void {
  for (const page of webContents.getAllWebContents()) {
    if (page !== informed && isOwnPage(page)) page.send(channel, ...payload);
  }
}

/** Whether one of the app's own pages stands there now: a tab can go on to the service's. */
export function isOwnPage(page: WebContents): boolean {
  return !page.isDestroyed() && isOwnAddress(page.getURL());
}

function isFromOwnPage({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  // Only a frame that went away since it sent is missing; then its page's address decides.
  if (!senderFrame) return isOwnPage(sender);
  return isTopFrame(senderFrame) && isOwnAddress(senderFrame.url);
}

function isTopFrame(frame: WebFrameMain): boolean {
  return frame.parent === null;
}

function isOwnAddress(address: string): boolean {
  if (!address.startsWith('file:')) return false;
  try {
    const pages = path.join(app.getAppPath(), 'renderer');
    const inside = path.relative(pages, fileURLToPath(address));
    return inside !== '' && !inside.startsWith('..') && !path.isAbsolute(inside);
  } catch {
    // Some file addresses name no path on this system.
    return false;
  }
}

function noteRefusal(channel: string, { senderFrame }: IpcMainEvent | IpcMainInvokeEvent): void {
  log('WARN', 'IPC', 'Refused a message that no page of the app sent', {
    channel,
    from: senderFrame ? loggableUrl(senderFrame.url) : null,
  });
}
