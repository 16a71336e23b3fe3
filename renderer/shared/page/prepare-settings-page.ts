import { useSettingsStore } from '@shared/settings/settings-store';
import { useTheme } from '@shared/theme/useTheme';
import { createPinia } from 'pinia';
import { createApp, type App, type Component } from 'vue';
import { catchLostFocus } from './lost-focus';
import { pageBridge } from './page-bridge';

/**
 * Prepares a page that waits for the settings alone, and shows without them too. Mounting it is left
 * to the page.
 */
export async function prepareSettingsPage(
  root: Component,
  /** Whether the app's windows and menus follow the theme that this page reads. */
  { reportsTheme = false } = {},
): Promise<App> {
  const app = createApp(root).use(createPinia());
  const settings = useSettingsStore();
  catchLostFocus();
  await settings.loadSettings();
  useTheme().initTheme({
    theme: () => settings.theme,
    // Settings that couldn't be read say nothing that the other windows should follow.
    report: (theme) => {
      if (reportsTheme && settings.settingsId) pageBridge().onThemeChanged?.(theme);
    },
  });
  return app;
}
