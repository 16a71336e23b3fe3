import type { ThemeSetting } from '@common/settings/records';
import { toThemeSource } from '@common/theme';
import { BrowserWindow, nativeTheme, type WebContents } from 'electron';
import type { IpcContext } from '../contexts';
import { log } from '@main/shared/logger';
import { keepsTransparentBackground } from '@main/shared/windows/transparent-windows';

export type ThemeContext = Pick<
  IpcContext,
  'getWindowBackgroundColor' | 'currentWindowBackgroundColor' | 'tabWindow' | 'tabWindowManager'
>;

/** Native parts and the backgrounds behind the pages take the theme that the pages show. */
export class ThemeFollower {
  readonly #reported = new WeakMap<WebContents, ThemeSetting>();

  constructor(private readonly context: ThemeContext) {}

  /**
   * A page reports its setting when it applies it, and one that follows the system again at each
   * change of appearance. The second is no new choice: not every page hears of a changed setting,
   * so what it repeats may be the former one.
   */
  follow(page: WebContents, theme: ThemeSetting): void {
    if (this.#reported.get(page) !== theme) nativeTheme.themeSource = toThemeSource(theme);
    this.#reported.set(page, theme);
    this.#colorWindows();
  }

  #colorWindows(): void {
    const { context } = this;
    const theme = nativeTheme.themeSource;
    const newColor = context.getWindowBackgroundColor(theme);
    if (newColor === context.currentWindowBackgroundColor) return;
    log('INFO', 'Settings', 'Theme changed, updating window backgrounds', { theme, newColor });
    context.currentWindowBackgroundColor = newColor;
    for (const window of BrowserWindow.getAllWindows()) {
      if (window.isDestroyed() || keepsTransparentBackground(window)) continue;
      if (window === context.tabWindow) context.tabWindowManager?.updateThemeBackground(newColor);
      else window.setBackgroundColor(newColor);
    }
  }
}
