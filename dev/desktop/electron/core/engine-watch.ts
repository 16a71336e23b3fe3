import { post } from './channel';
import { onEngineStart } from './engine';
import type { EnginePage, PopUp } from './engine';
import { onNewPage, pageByTarget } from './pages/page-registry';
import type { PageOptions, WebContents } from './pages/web-contents';
import { BrowserWindow } from './windows/browser-window';

type Details = Electron.HandlerDetails;

/** The app's options for a window that a page opens; undefined when it refuses the window. */
function askApp(
  opener: WebContents,
  asked: Details,
): Electron.BrowserWindowConstructorOptions | undefined {
  const answer = opener.windowOpenHandler?.(asked) ?? { action: 'allow' as const };
  return answer.action === 'deny' ? undefined : (answer.overrideBrowserWindowOptions ?? {});
}

function openWindow(
  opener: WebContents,
  asked: Details,
  options: Electron.BrowserWindowConstructorOptions,
  popUp?: PageOptions['popUp'],
): BrowserWindow {
  const window = new BrowserWindow(
    { ...sizeOf(asked.features), ...options, webPreferences: inherited(opener, options) },
    popUp,
  );
  const end = (): void => {
    if (!window.isDestroyed()) window.destroy();
  };
  opener.once('destroyed', end);
  window.once('closed', () => opener.off('destroyed', end));
  opener.emit('did-create-window', window, { ...asked, options });
  return window;
}

/** Asks the app about a page that another one opened, before it requests anything. */
function receivePopUp({ openerTargetId, page, sharesProcess }: PopUp): void {
  const opener = pageByTarget(openerTargetId);
  if (!opener) return page.channel.close();
  opener.channel.inOrder(() => {
    if (opener.isDestroyed()) return page.channel.close();
    const asked = opener.askedWindows.next();
    const options = askApp(opener, asked);
    if (options) openWindow(opener, asked, options, { page, opener, sharesProcess });
    else refuse(page, asked.url);
  });
}

/** Asks the app about a link that the person opens beside its page, with Ctrl or the middle button. */
function openLinkElsewhere(opener: WebContents, asked: Details): void {
  const options = askApp(opener, asked);
  if (options) void openWindow(opener, asked, options).loadURL(asked.url);
}

/** The opener waits until the new page runs, so it must run; its first request is as far as it gets. */
function refuse({ channel }: EnginePage, url: string): void {
  channel.on('Fetch.requestPaused', ({ requestId }: { requestId: string }) => {
    post(channel, 'Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    post(channel, 'Page.close');
  });
  post(channel, 'Fetch.enable');
  post(channel, 'Runtime.runIfWaitingForDebugger');
  if (!/^(https?|file):/.test(url)) post(channel, 'Page.close');
}

const inheritedNames = [
  'contextIsolation',
  'javascript',
  'nodeIntegration',
  'nodeIntegrationInSubFrames',
  'sandbox',
  'webviewTag',
] as const;

/** Security preferences come from the opener unless the app states others; its preload doesn't. */
function inherited(
  opener: WebContents,
  { webPreferences }: Electron.BrowserWindowConstructorOptions,
): Electron.WebPreferences {
  const own = opener.webPreferences;
  const names = inheritedNames.filter((name) => own[name] !== undefined);
  const session = opener.session as unknown as Electron.Session;
  return {
    ...Object.fromEntries(names.map((name) => [name, own[name]])),
    session,
    ...webPreferences,
  };
}

function sizeOf(features: string): Partial<Electron.Rectangle> {
  const wanted = new Map(
    features
      .toLowerCase()
      .split(',')
      .map((feature) => feature.trim().split('=') as [string, string]),
  );
  const names = { width: 'width', height: 'height', left: 'x', top: 'y' };
  return Object.fromEntries(
    Object.entries(names).flatMap(([feature, name]) =>
      wanted.has(feature) ? [[name, Number(wanted.get(feature))]] : [],
    ),
  );
}

onEngineStart((engine) => engine.onPopUp(receivePopUp));
onNewPage((page) => {
  page.on('link-elsewhere', (asked: Details) => openLinkElsewhere(page, asked));
});
