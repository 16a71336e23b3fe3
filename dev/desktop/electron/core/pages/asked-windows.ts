import type { PageChannel } from '../channel';
import type { WebContents } from './web-contents';
import { readWrittenFeatures } from './written-features';

type Details = Electron.HandlerDetails;

interface AskedWindow {
  url: string;
  windowName: string;
  /** As the browser understood them. */
  windowFeatures: string[];
  written: string;
}

/** A link that the person opens beside the page. */
type LinkElsewhere = { url: string; disposition: string };

/** The windows that a page asks for, as the app hears of them. */
export class AskedWindows {
  /** How the person's last press opens a link in a new tab: beside this page, not in its place. */
  opensAside = true;
  readonly #page: WebContents;
  readonly #asked: AskedWindow[] = [];

  constructor(channel: PageChannel, page: WebContents) {
    this.#page = page;
    const written = readWrittenFeatures(channel);
    channel.on('Page.windowOpen', (asked: Omit<AskedWindow, 'written'>) =>
      this.#asked.push({ ...asked, written: written() }),
    );
    channel.on('Page.frameRequestedNavigation', ({ url, disposition }: LinkElsewhere) => {
      if (disposition === 'newTab' || disposition === 'newWindow')
        page.emit('link-elsewhere', this.#linkDetails(url, disposition));
    });
  }

  /** What the page said of the window that it opens now. */
  next(): Details {
    const {
      url = '',
      windowName = '',
      windowFeatures = [],
      written = '',
    } = this.#asked.shift() ?? {};
    return this.#withReferrer({
      url,
      frameName: windowName === '_blank' ? '' : windowName,
      features: written,
      // Only a window of its own has no menu bar.
      disposition: windowFeatures.includes('menubar') ? 'foreground-tab' : 'new-window',
    });
  }

  #linkDetails(url: string, asked: 'newTab' | 'newWindow'): Details {
    const tab = this.opensAside ? 'background-tab' : 'foreground-tab';
    const disposition = asked === 'newWindow' ? 'new-window' : tab;
    return this.#withReferrer({ url, frameName: '', features: '', disposition });
  }

  #withReferrer(asked: Omit<Details, 'referrer'>): Details {
    const url = this.#page.getURL();
    return { ...asked, referrer: { url, policy: 'strict-origin-when-cross-origin' } };
  }
}
