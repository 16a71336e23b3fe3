import type { AccountRecord } from '@common/accounts/records';
import { launchDesktop, type Desktop, type LaunchOptions } from '@dev/desktop/driver';
import { writeProfile } from '@dev/profile/signed-in-profile';
import { mainPersonOf } from '@dev/site/seed/main-person';
import type { TestSite } from '@dev/site/testing';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';

/** The home folder of somebody who has signed in on sites of the service. */
export interface SignedInHome {
  folder: string;
  /** The current one first. */
  accounts: [AccountRecord, ...AccountRecord[]];
  /** Starts the app and waits for its strip. */
  launch(options?: LaunchOptions): Promise<{ app: Desktop; strip: Page }>;
  remove(): Promise<void>;
}

/** Signed in on that many of the site's installations. */
export async function createSignedInHome(
  { site: { port, keyHash }, world }: TestSite,
  installations = 1,
): Promise<SignedInHome> {
  const folder = await mkdtemp(path.join(tmpdir(), 'signed-in-'));
  const people = world.installations.slice(0, installations).map(mainPersonOf);
  const [first, ...others] = writeProfile(folder, world, { people });
  if (!first) throw new Error('The site has no installation');
  return {
    folder,
    accounts: [first, ...others],
    async launch(options) {
      const site = { port, keyHash, hosts: ['*.example'] };
      const app = await launchDesktop({ home: folder, site, ...options });
      return { app, strip: await app.waitForWindow('tab-window') };
    },
    remove: () => rm(folder, { recursive: true, force: true }),
  };
}
