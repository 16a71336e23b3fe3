import { remotePagePreferences } from '@main/accounts/remote-page';
import { loggableUrl } from '@main/shared/logger';
import { whenTypingRests } from '@main/shared/typing-rest';
import { WebContentsView, type DownloadItem, type Session, type WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import { looksLikeFileUrl } from './file-addresses';

/** A load that fails because it became a download says so before the download begins. */
const DOWNLOAD_GRACE_MS = 3000;
const GIVE_UP_MS = 10 * 60_000;

export interface ProbeRequest {
  /** Those of the page that the link stands on; without a session the link opens as a tab at once. */
  session?: Session;
  userAgent?: string;
  accountUuid: string | null;
  stillWanted: () => boolean;
}

/** Finds out whether a link is a file to download or a page for a new tab. */
export interface FileLinkProbe {
  open(url: string, request: ProbeRequest): void;
  /** The page is one of its hidden ones. */
  owns(page: WebContents | null): boolean;
  /** Keeps the hidden page until its download has ended. */
  takeDownload(item: DownloadItem, page: WebContents | null): void;
  closeAll(): void;
}

interface Probe {
  url: string;
  session: Session;
  /** A download or a page has come; what comes later changes nothing. */
  isAnswered: boolean;
  timers: NodeJS.Timeout[];
  /** Holds the page. */
  view: WebContentsView;
}

export function createFileLinkProbe(parts: TabWindowParts): FileLinkProbe {
  const probes = new Map<WebContents, Probe>();

  function openInTab(url: string, accountUuid: string | null): void {
    parts.sendToRenderer('tab-new-window', { url, accountUuid });
  }

  function start(url: string, request: ProbeRequest & { session: Session }): void {
    const { session, userAgent, accountUuid, stillWanted } = request;
    const view = openHiddenView(session);
    const page = view.webContents;
    const probe: Probe = { url, session, isAnswered: false, timers: [], view };
    probes.set(page, probe);

    async function isPage(reason: string): Promise<void> {
      if (probe.isAnswered || !probes.has(page)) return;
      probe.isAnswered = true;
      close(page, probe);
      const data = { url: loggableUrl(url), reason };
      // The tab takes the keyboard, from whoever types elsewhere by now.
      if (!(await whenTypingRests({ mayTakeFront: true }))) return;
      if (stillWanted()) {
        parts.log('INFO', 'file link is a page, opening a tab', data);
        openInTab(url, accountUuid);
      } else {
        parts.log('INFO', 'file link is a page, but the window has moved on; no tab', data);
      }
    }
    const isPageIn = (ms: number, reason: string): void => {
      probe.timers.push(setTimeout(() => void isPage(reason), ms));
    };

    page.on('did-navigate', (_event, _url, status) => void isPage(`committed ${status}`));
    isPageIn(GIVE_UP_MS, 'no answer');
    page.loadURL(url, { userAgent }).catch((error: { code?: string }) => {
      if (probe.isAnswered || !probes.has(page)) return;
      const { code = 'unknown' } = error;
      const mayBeDownload = code === 'ERR_FAILED' || code === 'ERR_ABORTED';
      if (mayBeDownload) isPageIn(DOWNLOAD_GRACE_MS, `failed ${code}, no download`);
      else void isPage(`failed ${code}`);
    });
  }

  function close(page: WebContents, { timers }: Probe): void {
    timers.forEach(clearTimeout);
    if (!probes.delete(page)) return;
    // Its own event may be under way.
    setImmediate(() => {
      if (!page.isDestroyed()) page.close();
    });
  }

  return {
    open(url, request) {
      const { session, accountUuid } = request;
      if (!session || !looksLikeFileUrl(url)) {
        openInTab(url, accountUuid);
        return;
      }
      const isWaiting = [...probes.values()].some(
        (probe) => probe.url === url && probe.session === session && !probe.isAnswered,
      );
      if (isWaiting) {
        const message = 'file link: already waiting for this one, ignoring the repeat';
        parts.log('INFO', message, { url: loggableUrl(url) });
        return;
      }
      try {
        start(url, { ...request, session });
      } catch (error) {
        const data = { url: loggableUrl(url), error: String(error) };
        parts.log('WARN', 'file link: no hidden view, opening a tab', data);
        openInTab(url, accountUuid);
      }
    },

    owns: (page) => page !== null && probes.has(page),

    takeDownload(item, page) {
      const probe = page && probes.get(page);
      if (!probe || probe.isAnswered) return;
      probe.isAnswered = true;
      probe.timers.forEach(clearTimeout);
      item.once('done', () => close(page, probe));
    },

    closeAll() {
      for (const [page, probe] of [...probes]) close(page, probe);
    },
  };
}

/** In no window, with no scripts and no sound. */
function openHiddenView(session: Session): WebContentsView {
  const view = new WebContentsView({
    webPreferences: {
      ...remotePagePreferences(session),
      javascript: false,
      backgroundThrottling: true,
    },
  });
  view.webContents.setAudioMuted(true);
  view.webContents.setWindowOpenHandler(() => ({ action: 'deny' }));
  return view;
}
