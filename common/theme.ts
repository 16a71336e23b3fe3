/** Backgrounds of windows and page roots, so that a window shows no flash before its page draws. */
export const THEME_COLORS = { LIGHT: '#ffffff', DARK: '#2a2a2a' } as const;

export type ThemeSource = 'dark' | 'light' | 'system';

/** What the stored `theme` setting asks for: every value but the two explicit ones means "system". */
export function toThemeSource(theme: unknown): ThemeSource {
  return theme === 'dark' || theme === 'light' ? theme : 'system';
}

export function followsSystemTheme(theme: unknown): boolean {
  return toThemeSource(theme) === 'system';
}
