import { defaultSettings, SETTINGS_VARIABLE } from '@dev/desktop/settings';
import { MAIN_EMAIL } from '@dev/site/seed/people';
import { ACME, startTestSite, type TestSite } from '@dev/site/testing';
import { session } from 'electron';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

export const ACCOUNT = 'account-1';

/** The local site as the app's requests reach it, and a folder of its own for what is kept. */
export interface ConnectedSite extends TestSite {
  home: string;
  /** Signs the main person in, in the account's own session. */
  signIn(accountUuid?: string, host?: string): Promise<void>;
  /** Whether the site's certificate is believed. */
  trust(trusts: boolean): void;
}

export async function connectToSite(): Promise<ConnectedSite> {
  const home = mkdtempSync(path.join(tmpdir(), 'accounts-'));
  const test = await startTestSite();
  const trust = (trusts: boolean): void => {
    const site = { ...test.site.endpoint, ...(!trusts && { keyHash: 'another' }) };
    process.env[SETTINGS_VARIABLE] = JSON.stringify({ ...defaultSettings, home, site });
  };
  trust(true);
  return {
    ...test,
    home,
    trust,
    async signIn(accountUuid = ACCOUNT, host = ACME) {
      const { session: signedIn } = await test.control.signIn(host, MAIN_EMAIL);
      await session.fromPartition(`persist:account_${accountUuid}`).cookies.set({
        url: `https://${host}/`,
        name: 'lv-auth',
        value: signedIn.token,
        httpOnly: true,
        secure: true,
      });
    },
    async stop() {
      await test.stop();
      rmSync(home, { recursive: true });
    },
  };
}
