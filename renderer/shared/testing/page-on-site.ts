import type { AccountRecord } from '@common/accounts/records';
import type { PageBridge } from '@common/bridge/page-bridge';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME } from '@dev/site/testing';
import { apiCache } from '@main/accounts/requests/api-cache';
import { answerApiRequest } from '@main/accounts/requests/api-proxy';
import { ACCOUNT, connectToSite, type ConnectedSite } from '@main/accounts/testing';
import { useAccountStore } from '@shared/accounts/account-store';
import { createPinia, setActivePinia } from 'pinia';
import { vi, type MockedObject } from 'vitest';
import { createTestBridge } from './bridge';
import { accountRecord } from './records';

export interface PageOnSite extends ConnectedSite {
  /** The main person on the first site. */
  account: AccountRecord;
  desktop: MockedObject<PageBridge>;
  /** A new page on a new site, signed in and on that account. Call it before each test. */
  begin(): Promise<void>;
}

/**
 * Stores and services of a page whose requests take their real road: through the main process's code
 * to a local site that can fail on demand. For test files without a DOM ("@vitest-environment node").
 */
export async function openPageOnSite(): Promise<PageOnSite> {
  const events = new EventTarget();
  vi.stubGlobal('window', globalThis);
  vi.stubGlobal('addEventListener', events.addEventListener.bind(events));
  vi.stubGlobal('removeEventListener', events.removeEventListener.bind(events));
  const site = await connectToSite();
  const page: PageOnSite = {
    ...site,
    account: accountRecord(ACCOUNT),
    desktop: createTestBridge().desktop,
    async begin() {
      await site.control.reset();
      await site.signIn();
      apiCache.clearAll();
      const person = (await site.control.records(ACME, 'people')).find(
        ({ email }) => email === MAIN_EMAIL,
      );
      const { installation, user } = page.account.account;
      Object.assign(installation, { url: `https://${ACME}/`, apiEndPoint: `https://${ACME}/` });
      Object.assign(user, { id: person?.id });
      page.desktop = createTestBridge({ apiRequest: answerApiRequest }).desktop;
      setActivePinia(createPinia());
      useAccountStore().setCurrentAccount(page.account, true);
    },
  };
  return page;
}
