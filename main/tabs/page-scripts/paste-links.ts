import { parseAddress } from '@common/sign-in/address';
import { clipboard, type WebContents } from 'electron';
import { randomBytes } from 'node:crypto';
import { onConsoleLine } from '../console-lines';
import type { TabWindowParts } from '../parts';
import { readAccounts } from '../read-accounts';
import { accountOrigins, linkCandidate, matchAccountLink, type AccountLink } from './account-links';
import { loadPastedLink, openPastedLink } from './open-pasted-link';
import { APART_FROM_PAGE } from './page-script';
import { PASTE_SENTINEL, pageListenerSource } from './paste-listener';
import { SeenLinks } from './seen-links';

const TOAST_KEY = 'paste-link';
const TOAST_DURATION_MS = 10_000;

/** Links to the accounts' sites that were copied in other apps. */
export interface PasteLinkManager {
  /** The clipboard is read only when the user pastes, as on macOS. */
  readonly readsOnRequestOnly: boolean;
  /** Hears pastes on a new site tab's page. */
  armPage(page: WebContents, accountUuid: () => string | null): void;
  /** The window has the focus again. */
  offerFromClipboard(): Promise<void>;
  noteWindowLeft(): Promise<void>;
  /** The app itself copied the text: it isn't offered back. */
  noteCopied(text: string): void;
  /** Somebody pasted outside of any text field. */
  pasteLanded(source: 'page' | 'tab-bar'): Promise<void>;
  /** The copied link that a paste into a tab of the account would open. */
  linkForAccount(accountUuid: string): Promise<AccountLink | null>;
  /** The tab menu's "Paste link". */
  pasteLinkIntoTab(tabId: string): Promise<void>;
}

export function createPasteLinkManager(parts: TabWindowParts): PasteLinkManager {
  const { state, context } = parts;
  const readsOnRequestOnly = context.platformString === 'darwin';
  const nonce = randomBytes(16).toString('hex');
  const listener = pageListenerSource(nonce);
  const seen = new SeenLinks();

  async function readCandidate(): Promise<string | null> {
    return linkCandidate(await clipboard.readText().catch(() => ''));
  }

  const getAccounts = () => readAccounts(parts, 'paste-link: could not read the accounts');

  /** The link when it lies on that account's site. */
  async function matchFor(accountUuid: string, candidate: string): Promise<AccountLink | null> {
    const account = (await getAccounts()).find(({ uuid }) => uuid === accountUuid);
    return account ? matchAccountLink(candidate, [account], accountUuid) : null;
  }

  function open(link: AccountLink, source: string): void {
    parts.toasts.hide(TOAST_KEY);
    const { accountUuid } = link;
    parts.log('INFO', 'paste-link: opening in a tab', { accountUuid, source });
    openPastedLink(parts, link);
  }

  async function pasteLanded(source: 'page' | 'tab-bar'): Promise<void> {
    const candidate = await readCandidate();
    const link = candidate && matchAccountLink(candidate, await getAccounts(), state.accountUuid);
    if (!link) {
      parts.log('INFO', 'paste-link: paste not matched', { source });
      return;
    }
    const { accountUuid } = link;
    parts.log('INFO', 'paste-link: paste matched an account', { accountUuid, source });
    seen.add(candidate);
    open(link, source);
  }

  async function addListener(page: WebContents, accountUuid: string | null): Promise<void> {
    const account = (await getAccounts()).find(({ uuid }) => uuid === accountUuid);
    if (!account || page.isDestroyed()) return;
    // Asked for only now: the page may have gone on meanwhile.
    const origin = parseAddress(page.getURL())?.origin ?? '';
    if (!accountOrigins(account).includes(origin)) return;
    await page.executeJavaScriptInIsolatedWorld(APART_FROM_PAGE, [{ code: listener }]);
  }

  return {
    readsOnRequestOnly,
    pasteLanded,

    armPage(page, accountUuid) {
      page.on('dom-ready', () => {
        addListener(page, accountUuid()).catch((error: unknown) => {
          const message = 'paste-link: could not add the paste listener';
          parts.log('WARN', message, { error: String(error) });
        });
      });
      onConsoleLine(page, PASTE_SENTINEL, (given) => {
        if (given !== nonce) return;
        pasteLanded('page').catch((error: unknown) => {
          const data = { source: 'page', error: String(error) };
          parts.log('WARN', 'paste-link: paste failed', data);
        });
      });
    },

    async offerFromClipboard() {
      const candidate = readsOnRequestOnly ? null : await readCandidate();
      if (!candidate || seen.has(candidate)) return;
      const accounts = await getAccounts();
      if (accounts.length === 0) return;
      seen.add(candidate);
      const link = matchAccountLink(candidate, accounts, state.accountUuid);
      const source = 'focus';
      if (!link) {
        parts.log('INFO', 'paste-link: clipboard not matched', { source });
        return;
      }
      const { accountUuid } = link;
      parts.log('INFO', 'paste-link: clipboard matched an account', { accountUuid, source });
      if (link.url === parts.activeView?.page.getURL()) return;
      parts.toasts.show({
        message: 'Open the link you copied?',
        duration: TOAST_DURATION_MS,
        key: TOAST_KEY,
        action: { label: 'Open', run: () => open(link, 'toast') },
      });
    },

    async noteWindowLeft() {
      const candidate = readsOnRequestOnly ? null : await readCandidate();
      if (candidate) seen.add(candidate);
    },

    noteCopied(text) {
      const candidate = linkCandidate(text);
      if (candidate) seen.add(candidate);
    },

    async linkForAccount(accountUuid) {
      const candidate = readsOnRequestOnly ? null : await readCandidate();
      return candidate ? matchFor(accountUuid, candidate) : null;
    },

    async pasteLinkIntoTab(tabId) {
      const accountUuid = parts.registry.ownerOfTab(tabId);
      if (!accountUuid) return;
      if (parts.registry.isTabSigningIn(tabId)) {
        parts.toasts.show({ message: 'Finish signing in first', key: TOAST_KEY });
        return;
      }
      const candidate = await readCandidate();
      const link = candidate && (await matchFor(accountUuid, candidate));
      const data = { accountUuid, source: 'tab-menu' };
      if (!link) {
        parts.log('INFO', 'paste-link: tab menu paste not matched', data);
        const message = 'There’s no link to this tab’s site on the clipboard';
        parts.toasts.show({ message, key: TOAST_KEY });
        return;
      }
      parts.log('INFO', 'paste-link: tab menu paste matched', data);
      seen.add(candidate);
      parts.toasts.hide(TOAST_KEY);
      await loadPastedLink(parts, tabId, link);
    },
  };
}
