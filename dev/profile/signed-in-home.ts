import type { AccountRecord } from '@common/accounts/records';
import { launchDesktop, type Desktop, type LaunchOptions } from '@dev/desktop/driver';
import { mainPersonOf } from '@dev/site/seed/main-person';
import type { TestSite } from '@dev/site/testing';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Page } from 'playwright-core';
import { writeProfile, type ProfileDocument } from './signed-in-profile';

/** The home folder of somebody who has signed in on sites of the service. */
export interface SignedInHome {
  folder: string;
  /** The current one first. */
  accounts: [AccountRecord, ...AccountRecord[]];
  /** What a launch on this home takes. */
  options: LaunchOptions & { home: string };
  /** Starts the app and waits for its strip. */
  launch(options?: LaunchOptions): Promise<{ app: Desktop; strip: Page }>;
  /** Ends the app as well, if it still runs. */
  remove(): Promise<void>;
}

interface Contents {
  /** On so many of the site's installations, an account each. */
  installations?: number;
  /** Stored beside the accounts. */
  documents?: (accounts: readonly AccountRecord[]) => ProfileDocument[];
}

export async function createSignedInHome(
  { site, world }: TestSite,
  { installations = 1, documents }: Contents = {},
): Promise<SignedInHome> {
  const folder = await mkdtemp(path.join(tmpdir(), 'signed-in-'));
  const people = world.installations.slice(0, installations).map(mainPersonOf);
  const [first, ...others] = writeProfile(folder, world, { people, documents });
  if (!first) throw new Error('The site has no installation');
  const ownOptions = { home: folder, site: site.endpoint };
  let app: Desktop | undefined;
  return {
    folder,
    accounts: [first, ...others],
    options: ownOptions,
    async launch(options) {
      app = await launchDesktop({ ...ownOptions, ...options });
      return { app, strip: await app.waitForWindow('tab-window') };
    },
    async remove() {
      await app?.kill();
      await rm(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
