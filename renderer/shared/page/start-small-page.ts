import { useTheme } from '@shared/theme/useTheme';
import type { ThemeSetting } from '@common/settings/records';
import { createApp, type Component } from 'vue';
import { markPlatform } from './mark-platform';
import { pageBridge } from './page-bridge';

/** Starts a window page without stores: it takes the theme once and leaves the rest to its root. */
export async function startSmallPage(root: Component): Promise<void> {
  void markPlatform();
  const theme = await storedTheme();
  useTheme().initTheme({ theme: () => theme });
  createApp(root).mount('#app');
}

async function storedTheme(): Promise<ThemeSetting> {
  try {
    return (await pageBridge().dbGetSettings?.())?.theme ?? 'light';
  } catch {
    return 'light';
  }
}
