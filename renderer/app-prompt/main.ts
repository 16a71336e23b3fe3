import type { ThemeSetting } from '@common/settings/records';
import '@shared/styles/base.css';
import { useTheme } from '@shared/theme/useTheme';
import { createApp, ref } from 'vue';
import AppPromptWindow from './AppPromptWindow.vue';

const { dbGetSettings, onSettingsUpdated, onThemeChanged } = window.desktop;

/** Unknown while the settings can't be read: then the prompt looks as the app does now. */
const theme = ref<ThemeSetting>();

async function loadTheme(): Promise<void> {
  const settings = await dbGetSettings().catch(() => null);
  if (settings) theme.value = settings.theme ?? 'light';
}

await loadTheme();
useTheme().initTheme({
  theme: () => theme.value ?? 'auto',
  report: () => theme.value && onThemeChanged(theme.value),
});
onSettingsUpdated(() => void loadTheme());
createApp(AppPromptWindow).mount('#app');
