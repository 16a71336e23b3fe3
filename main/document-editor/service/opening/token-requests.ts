import type { AccountRecord } from '@common/accounts/records';
import { siteHostsOf } from '@common/accounts/site-hosts';
import { parseAddress } from '@common/sign-in/address';
import { addRequestHook } from '@main/accounts/request-hooks';
import { sessionManager } from '@main/accounts/session-manager';

import { failureCode } from '../failures';
import type { EditorTools } from '../tools';

/** How long after the site's request its link arrives from the same tab. */
export const TOKEN_REQUEST_WINDOW_MS = 60_000;

/** What a page of the site asked for when "Edit File" was clicked in it. */
export interface TokenRequest {
  fileId: string;
  version: number | null;
  at: number;
  accountUuid: string;
}

/** Follows the clicks on "Edit File" in the app's own tabs: a link alone proves none. */
export class TokenRequests {
  private readonly byPage = new Map<number, TokenRequest>();
  /** Files that another site asked for last, from a page of its own or embedded in one of the site's. */
  private readonly ofStrangers = new Set<string>();
  private readonly watched = new Set<string>();

  constructor(private readonly log: EditorTools['log']) {}

  /** Once for each account and run. */
  follow(account: AccountRecord, current: (uuid: string) => AccountRecord | undefined): void {
    const { uuid } = account;
    if (this.watched.has(uuid)) return;
    this.watched.add(uuid);
    try {
      const session = sessionManager.getAccountSession(uuid);
      const filter = { urls: ['*://*/*documentEditor/*/getToken.json*'] };
      const isOfStranger = ({ initiatorOrigin = '' }: { initiatorOrigin?: string }): boolean => {
        const owner = current(uuid);
        return !owner || !isOfSite(owner, initiatorOrigin);
      };
      // Even where the browser keeps the answer from the stranger, the service has locked the file.
      addRequestHook(session, 'onBeforeRequest', {
        filter,
        run: (details) => {
          const request = tokenRequestIn(details.url);
          if (request && isOfStranger(details)) this.ofStrangers.add(fileKey(uuid, request.fileId));
        },
      });
      addRequestHook(session, 'onCompleted', {
        filter,
        run: (details) => {
          const { url, statusCode, webContentsId } = details;
          const request = statusCode === 200 ? tokenRequestIn(url) : null;
          const owner = current(uuid);
          // Pages of other sites run in these tabs too, and may ask for anything.
          if (!request || !webContentsId || !owner || !isOfSite(owner, url)) return;
          if (isOfStranger(details)) return;
          this.ofStrangers.delete(fileKey(uuid, request.fileId));
          this.byPage.set(webContentsId, { ...request, at: Date.now(), accountUuid: uuid });
        },
      });
    } catch (error) {
      const data = { accountUuid: uuid, error: failureCode(error) };
      this.log('WARN', 'Could not watch for Edit File requests on an account', data);
    }
  }

  /** The page's last request, while it may still be the reason for a link. */
  fresh(webContentsId: number | undefined): TokenRequest | null {
    const request = webContentsId === undefined ? undefined : this.byPage.get(webContentsId);
    return request && Date.now() - request.at < TOKEN_REQUEST_WINDOW_MS ? request : null;
  }

  /** The request locks the file as a person's click does, so that its lock proves none. */
  isOfStranger({ uuid }: AccountRecord, fileId: string): boolean {
    return this.ofStrangers.has(fileKey(uuid, fileId));
  }

  use(webContentsId: number): void {
    this.byPage.delete(webContentsId);
  }
}

const fileKey = (accountUuid: string, fileId: string): string => `${accountUuid} ${fileId}`;

export function tokenRequestIn(address: string): Pick<TokenRequest, 'fileId' | 'version'> | null {
  const url = parseAddress(address);
  const fileId = /\/documentEditor\/([0-9]{1,15})\/getToken\.json$/.exec(url?.pathname ?? '')?.[1];
  if (!url || !fileId) return null;
  const version = url.searchParams.get('version') ?? '';
  return { fileId, version: /^[0-9]{1,6}$/.test(version) ? Number(version) || null : null };
}

function isOfSite(account: AccountRecord, address: string): boolean {
  return siteHostsOf(account).includes(parseAddress(address)?.hostname ?? '');
}
