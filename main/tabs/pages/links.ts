import { isDocumentEditorLink } from '@common/document-editor/links';
import { isAuthNavigation, isLoginUrl, isSingleUseSignInUrl } from '@common/sign-in/addresses';
import { parseWebAddress } from '@common/sign-in/address';
import { openExternalSafe } from '@main/shared/external-links';
import { mayStepOut } from '@main/shared/page-steps';
import { whenTypingRests } from '@main/shared/typing-rest';
import type { WebContents } from 'electron';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/** Takes links where the rules (`link-rules.ts`) send them. */
export interface TabLinks {
  /**
   * The site that a tab's links are held against: its own account's, else the window's. Null when
   * nobody knows it: then every whole address lies elsewhere.
   */
  navigationBaseOf(tab: TabView): string | null;
  /** Its page belongs to a sign-in that goes on by itself. */
  isTabMidSignIn(tab: TabView, url: string): boolean;
  /** Hands a link of the app's own scheme to the app. False for any other, and in external tabs. */
  takeOwnLink(tab: TabView, url: string): boolean;
  /**
   * For what a page brings to the front: at once for somebody who is in that page. Whoever types elsewhere
   * meanwhile keeps the keyboard until they rest.
   */
  stepOut(page: WebContents, step: () => void): void;
  /** To the user's browser, or into an external tab when the user likes that better. */
  openExternalUrl(url: string, site: string | null): void;
  /** A file is downloaded instead. The opener lends its session to find that out. */
  openLinkInNewTab(url: string, accountUuid: string | null, opener: WebContents | null): void;
}

export function createTabLinks(parts: TabWindowParts): TabLinks {
  const { state, context } = parts;
  const navigationBaseOf = (tab: TabView): string | null =>
    tab.type === null && tab.accountUuid ? tab.accountRootUrl : state.initialUrl;

  return {
    navigationBaseOf,

    isTabMidSignIn(tab, url) {
      const site = navigationBaseOf(tab);
      return tab.accountUuid === state.accountUuid
        ? isAuthNavigation(url) || isSingleUseSignInUrl(url, site)
        : isAuthNavigation(url, site) || isLoginUrl(url, site);
    },

    takeOwnLink({ type, accountUuid, page }, url) {
      if (type === 'external') return false;
      // A page that asks too much by itself gets nothing, and no other app gets the link either.
      if (isDocumentEditorLink(url) && !mayStepOut(page)) return true;
      const webContentsId = page.isDestroyed() ? undefined : page.id;
      return context.handleDocumentEditorLink(url, { origin: 'tab', accountUuid, webContentsId });
    },

    stepOut(page, step) {
      if (page.isFocused()) return step();
      const epoch = state.accountEpoch;
      void whenTypingRests({ mayTakeFront: true }).then((comes) => {
        if (comes && state.accountEpoch === epoch) step();
      });
    },

    openExternalUrl(url, site) {
      const asTab = state.externalLinkTarget === 'tab' && !isAuthNavigation(url, site);
      if (asTab && parts.window && parseWebAddress(url)) {
        parts.sendToRenderer('tab-new-window', { url, type: 'external' });
      } else {
        openExternalSafe(url, 'tab:navigation');
      }
    },

    openLinkInNewTab(url, accountUuid, opener) {
      const epoch = state.accountEpoch;
      // Whoever chooses a place for each download is asked anyway, and sees what it is.
      const lender = state.askWhereToSaveDownloads || opener?.isDestroyed() ? null : opener;
      parts.fileLinkProbe.open(url, {
        session: lender?.session,
        userAgent: lender?.getUserAgent(),
        accountUuid,
        stillWanted: () => state.accountEpoch === epoch,
      });
    },
  };
}
