import { BrowserWindow } from './windows/browser-window';
import { post } from './channel';
import { onEngineStart } from './engine';
import type { EnginePage, PopUp } from './engine';
import { pageByTarget } from './pages/page-registry';
import type { WebContents } from './pages/web-contents';

/** Asks the app about a page that another one opened, before it requests anything. */
function receivePopUp({ openerTargetId, page, sharesProcess }: PopUp): void {
  const opener = pageByTarget(openerTargetId);
  if (!opener) return page.channel.close();
  const asked = opener.askedWindow();
  const answer = opener.windowOpenHandler?.(asked) ?? { action: 'allow' as const };
  if (answer.action === 'deny') {
    refuse(page, asked.url);
    return;
  }
  const { overrideBrowserWindowOptions: options = {} } = answer;
  const window = new BrowserWindow(
    { ...sizeOf(asked.features), ...options, webPreferences: inherited(opener, options) },
    { page, opener, sharesProcess },
  );
  opener.emit('did-create-window', window, { ...asked, options });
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

/** Security preferences come from the opener unless the app states others; its preload doesn't. */
function inherited(
  opener: WebContents,
  { webPreferences }: Electron.BrowserWindowConstructorOptions,
): Electron.WebPreferences {
  return { ...opener.webPreferences, ...webPreferences };
}

function sizeOf(features: string): Partial<Electron.Rectangle> {
  const wanted = new Map(
    features.split(',').map((feature) => feature.split('=') as [string, string]),
  );
  const names = { width: 'width', height: 'height', left: 'x', top: 'y' };
  return Object.fromEntries(
    Object.entries(names).flatMap(([feature, name]) =>
      wanted.has(feature) ? [[name, Number(wanted.get(feature))]] : [],
    ),
  );
}

onEngineStart((engine) => engine.onPopUp(receivePopUp));
