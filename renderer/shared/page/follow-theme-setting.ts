import { useSettingsStore } from '@shared/settings/settings-store';
import { useTheme } from '@shared/theme/useTheme';
import { pageBridge } from './page-bridge';

/** The page looks as the settings say, and so do the app's windows and menus when it reports that. */
export function followThemeSetting({ reports }: { reports: boolean }): void {
  const settings = useSettingsStore();
  useTheme().initTheme({
    theme: () => settings.theme,
    // Settings that couldn't be read say nothing that the other windows should follow.
    report(theme) {
      if (reports && settings.settingsId) pageBridge().onThemeChanged?.(theme);
    },
  });
}
