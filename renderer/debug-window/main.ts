import { markPlatform } from '@shared/page/mark-platform';
import { setPageGlobals } from '@shared/page/page-globals';
import { useLogger } from '@shared/page/useLogger';
import '@shared/styles/base.css';
import { createApp } from 'vue';
import DebugWindow from './DebugWindow.vue';

setPageGlobals(useLogger());
void markPlatform();

/** Taken once: this window follows no later change. */
async function isDark(): Promise<boolean> {
  const settings = await window.desktop.dbGetSettings().catch(() => null);
  const isSystemDark = window.matchMedia('(prefers-color-scheme: dark)').matches;
  return settings?.theme === 'dark' || (settings?.theme === 'auto' && isSystemDark);
}

document.documentElement.classList.toggle('dark', await isDark());
createApp(DebugWindow).mount('#app');
