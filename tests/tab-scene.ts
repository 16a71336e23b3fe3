import type { TabWindowBridge } from '@common/bridge/tab-window-bridge';
import type { TabType } from '@common/tabs/records';
import type { Desktop } from '@dev/desktop/driver';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import type { Page } from 'playwright-core';
import { createSignedInHome, type SignedInHome } from '@dev/profile/signed-in-home';

/** In the strip's page, where the functions given to `evaluate` run. */
declare const window: { desktop: TabWindowBridge; asked: string[] };

export const HOME = `https://${ACME}/`;

interface Link {
  url: string;
  /** Of a window; the page itself goes there without one. */
  target?: string;
  /** Opens the window by script. */
  features?: string;
}

/** The app on a site, and what becomes of the links in its tabs. */
export class TabScene {
  #seenOutside = 0;
  readonly #seenWindows = new Set<number>();
  readonly #tabIds = new Map<Page, string>();

  private constructor(
    readonly site: TestSite,
    readonly app: Desktop,
    readonly strip: Page,
    private readonly signedInHome: SignedInHome,
  ) {}

  static async open(): Promise<TabScene> {
    const site = await startTestSite();
    const home = await createSignedInHome(site);
    const { app, strip } = await home.launch();
    await app.waitForPage(HOME);
    await strip.evaluate((own) => {
      window.asked = [];
      window.desktop.channels.on('tab-new-window', (_sender, { url, type, accountUuid }) => {
        const kind = type ?? (accountUuid === own || !accountUuid ? 'site' : accountUuid);
        window.asked.push(`${kind} tab ${url}`);
      });
    }, home.accounts[0].uuid);
    const scene = new TabScene(site, app, strip, home);
    for (const { id } of await app.controls.listWindows()) scene.#seenWindows.add(id);
    return scene;
  }

  async close(): Promise<void> {
    await this.signedInHome.remove();
    await this.site.stop();
  }

  get home(): string {
    return this.signedInHome.folder;
  }

  /** Opens a tab as the strip does, and waits for its page. */
  async openTab(url: string, type: TabType | null = null): Promise<Page> {
    const tabId = `test-${this.#tabIds.size}`;
    await this.strip.evaluate(
      ([id, address, kind]) => {
        window.desktop.channels.send('tab-create', {
          tabId: id,
          url: address,
          type: kind,
          title: '',
          accountUuid: null,
          pinned: false,
          isHomeTab: false,
        });
      },
      [tabId, url, type] as const,
    );
    await this.#show(tabId);
    const name = type === 'time-assistant' ? 'time-assistant-window' : url;
    const page = await this.app.waitForPage(name);
    // It goes by that name before it is there.
    await page.waitForURL(({ protocol }) => protocol !== 'about:');
    this.#tabIds.set(page, tabId);
    return page;
  }

  #show(tabId: string): Promise<void> {
    return this.strip.evaluate(
      (id) => window.desktop.channels.send('tab-switch', { tabId: id }),
      tabId,
    );
  }

  /** Puts a hand on the page: one that nobody uses may not open much. */
  async use(page: Page): Promise<void> {
    const tabId = this.#tabIds.get(page);
    if (tabId) await this.#show(tabId);
    const window = await this.app.waitFor('the window', () => this.app.window(page.url()));
    await this.app.controls.gestureWindow(window.id, 'focus');
    await this.app.waitFor('the page to have the keyboard', async () => {
      return (await this.app.keyboardPage()) === page.url();
    });
    await this.app.press(page.url(), 'Shift');
  }

  /** Follows a link as the page's own script would while somebody uses the page. */
  async follow(page: Page, link: Link): Promise<void> {
    await this.use(page);
    await page.evaluate(({ url, target, features }) => {
      if (features !== undefined) {
        open(url, target, features);
        return;
      }
      const anchor = Object.assign(document.createElement('a'), {
        href: url,
        target: target ?? '',
      });
      document.body.append(anchor);
      anchor.click();
    }, link);
  }

  /** The next thing that comes of a link: a tab, a window, or an address handed to the system. */
  outcome(): Promise<string> {
    return this.app.waitFor('something to come of the link', async () => {
      const tab = await this.strip.evaluate(() => window.asked.shift());
      if (tab) return tab;
      const outside = (await this.app.shell.read())[this.#seenOutside];
      if (outside) {
        this.#seenOutside++;
        return `outside ${outside.target}`;
      }
      const windows = await this.app.controls.listWindows();
      const popup = windows.find(
        ({ id, visible, url }) => visible && url.includes('://') && !this.#seenWindows.has(id),
      );
      if (popup) this.#seenWindows.add(popup.id);
      return popup && `window ${popup.url}`;
    });
  }
}
