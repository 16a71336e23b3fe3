import { readonly, ref, watch } from 'vue';
import type { ThemeSetting } from '@common/settings/records';
import { followsSystemTheme, THEME_COLORS } from '@common/theme';

interface ThemeLink {
  /** The stored `theme`, read from a reactive source such as the settings store. */
  theme: () => ThemeSetting;
  /** Tells the main process the stored value; windows and native menus follow it. */
  report?: (theme: ThemeSetting) => void;
}

const currentTheme = ref<'dark' | 'light'>('light');
let darkPreference: MediaQueryList | undefined;
let link: ThemeLink | undefined;

const systemPrefersDark = () => darkPreference?.matches ?? false;

function applyTheme(appearance: unknown): void {
  const dark = appearance === 'dark';
  const root = document.documentElement;
  currentTheme.value = dark ? 'dark' : 'light';
  root.classList.toggle('dark', dark);
  root.style.backgroundColor = dark ? THEME_COLORS.DARK : THEME_COLORS.LIGHT;
}

/** Applies a value of the setting and reports it as it stands, not what it resolved to. */
function updateTheme(theme: ThemeSetting): void {
  if (followsSystemTheme(theme)) applyTheme(systemPrefersDark() ? 'dark' : 'light');
  else applyTheme(theme);
  link?.report?.(theme);
}

/** Called once by a page's start-up, when its settings are loaded. */
function initTheme(source: ThemeLink): void {
  link = source;
  darkPreference = window.matchMedia?.('(prefers-color-scheme: dark)');
  darkPreference?.addEventListener('change', () => {
    if (followsSystemTheme(source.theme())) updateTheme(source.theme());
  });
  watch(source.theme, updateTheme, { immediate: true });
}

/** The look of the page: one state, shared by every caller in it. */
export function useTheme() {
  return {
    initTheme,
    updateTheme,
    applyTheme,
    /** For what is drawn by script; styles follow the root's class. */
    currentTheme: readonly(currentTheme),
    getCurrentTheme: () => currentTheme.value,
    systemPrefersDark,
  };
}
