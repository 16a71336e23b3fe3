import { THEME_COLORS } from '@common/theme';
import { BrowserWindow, nativeTheme, type WebContents } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';
import { keepTransparentBackground } from '@main/shared/windows/transparent-windows';
import { ThemeFollower } from './theme-follower';

vi.mock('@main/shared/logger', () => ({ log: vi.fn() }));

const windows = [0, 1].map(() => new BrowserWindow({ show: false }));
afterEach(() => windows.forEach((window) => window.destroy()));

it('keeps the chosen theme when a page that was not told repeats the former one', () => {
  const colors = windows.map((window) => vi.spyOn(window, 'setBackgroundColor'));
  for (const prompt of windows.slice(1)) keepTransparentBackground(prompt);
  const follower = new ThemeFollower({
    getWindowBackgroundColor: (theme) =>
      theme === 'dark' ? THEME_COLORS.DARK : THEME_COLORS.LIGHT,
    currentWindowBackgroundColor: THEME_COLORS.LIGHT,
    tabWindow: null,
    tabWindowManager: null,
  });
  const [settingsPage, notepadPage] = [{}, {}] as [WebContents, WebContents];
  follower.follow(settingsPage, 'auto');
  follower.follow(notepadPage, 'auto');
  follower.follow(settingsPage, 'dark');
  follower.follow(notepadPage, 'auto');
  expect(nativeTheme.themeSource).toBe('dark');
  expect(colors.map((set) => set.mock.calls)).toEqual([[[THEME_COLORS.DARK]], []]);

  follower.follow(settingsPage, 'auto');
  expect(nativeTheme.themeSource).toBe('system');
});
