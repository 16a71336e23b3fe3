import type { ShortcutStatus } from '@common/settings/records';
import type { AppFlags, Platform } from '@common/shell/records';
import { useLogger } from '@shared/page/useLogger';

/** What the window has to know of the app before it shows itself. */
export interface WindowFacts {
  flags: Partial<AppFlags>;
  platform?: Platform;
  shortcuts: ShortcutStatus;
}

/** What can't be read is left out; the window works all the same. */
export async function readWindowFacts(): Promise<WindowFacts> {
  const { getAppFlags, getPlatform, getShortcutStatus } = window.desktop;
  const [flags, platform, shortcuts] = await Promise.all([
    getAppFlags().catch((error: unknown) => {
      void useLogger().error('Settings', 'Failed to load app flags', { error: String(error) });
      return null;
    }),
    getPlatform().catch(() => null),
    getShortcutStatus().catch(() => null),
  ]);
  return { flags: flags ?? {}, platform: platform?.platform, shortcuts: shortcuts ?? {} };
}
