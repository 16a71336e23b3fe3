import { useSettingsStore } from '@shared/settings/settings-store';
import { createPinia } from 'pinia';
import { createApp, type App, type Component } from 'vue';
import { followThemeSetting } from './follow-theme-setting';
import { catchLostFocus } from './lost-focus';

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
  catchLostFocus();
  await useSettingsStore().loadSettings();
  followThemeSetting({ reports: reportsTheme });
  return app;
}
