import type { ThemeSetting } from '@common/settings/records';
import '@shared/styles/base.css';
import { useTheme } from '@shared/theme/useTheme';
import { createApp, ref } from 'vue';
import AppPromptWindow from './AppPromptWindow.vue';

const { dbGetSettings, onSettingsUpdated, onThemeChanged } = window.desktop;

const theme = ref<ThemeSetting>('light');

async function loadTheme(): Promise<void> {
  try {
    theme.value = (await dbGetSettings())?.theme ?? 'light';
  } catch {
    // A question is worth asking in the wrong colours.
  }
}

await loadTheme();
useTheme().initTheme({ theme: () => theme.value, report: () => onThemeChanged(theme.value) });
onSettingsUpdated(() => void loadTheme());
createApp(AppPromptWindow).mount('#app');
