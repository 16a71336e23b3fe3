import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connectSite, type SiteClient } from './client';
import { startSite, type Site } from './index';
import { MAIN_EMAIL } from './seed/people';
import { SiteSession } from './session-client';
import type { World } from './world/world';

export const ACME = 'acme.lumivane.example';
export const BETA = 'beta.lumivane.example';

export interface TestSite {
  site: Site;
  world: World;
  control: SiteClient;
  /** Somebody signed in; the main person on the first site when nobody is named. */
  signedIn(email?: string, host?: string): Promise<SiteSession>;
  visitor(host: string, headers?: Record<string, string>): SiteSession;
  stop(): Promise<void>;
}

/** A site of its own for one test file. */
export async function startTestSite(): Promise<TestSite> {
  const folder = await mkdtemp(join(tmpdir(), 'lumivane-site-'));
  const site = await startSite({ folder });
  const control = connectSite(site.controlAddress);
  return {
    site,
    world: site.world,
    control,
    async signedIn(email = MAIN_EMAIL, host = ACME) {
      const { session } = await control.signIn(host, email);
      return new SiteSession(site.port, host, { Cookie: `lv-auth=${session.token}` });
    },
    visitor: (host, headers) => new SiteSession(site.port, host, headers),
    async stop() {
      await site.stop();
      await rm(folder, { recursive: true });
    },
  };
}
