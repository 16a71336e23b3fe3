import type { ThemeSetting } from '@common/settings/records';
import { nextTick, ref } from 'vue';
import { beforeEach, expect, it, vi } from 'vitest';

const root = document.documentElement;

beforeEach(() => {
  vi.resetModules();
  vi.unstubAllGlobals();
});

/** A page of its own: the module's state lives as long as a page. */
async function startPage(stored: string | undefined, system?: { dark: boolean }) {
  const preference = new EventTarget();
  const query = system && Object.assign(preference, { matches: system.dark });
  vi.stubGlobal('matchMedia', query && (() => query));
  const { useTheme } = await import('./useTheme');
  // Older versions and other hands may have stored anything.
  const setting = ref(stored as ThemeSetting);
  const report = vi.fn();
  useTheme().initTheme({ theme: () => setting.value, report });
  return {
    setting,
    report,
    theme: useTheme(),
    changeSystem(dark: boolean) {
      Object.assign(preference, { matches: dark });
      preference.dispatchEvent(new Event('change'));
    },
  };
}

it.each([
  ['dark', { dark: false }, 'dark'],
  ['light', { dark: true }, 'light'],
  ['auto', { dark: true }, 'dark'],
  ['', { dark: true }, 'dark'],
  [undefined, { dark: false }, 'light'],
  ['auto', undefined, 'light'],
])(
  'shows %j on a system with %j as %s and reports what is stored',
  async (stored, system, look) => {
    const { theme, report } = await startPage(stored, system);
    expect(theme.getCurrentTheme()).toBe(look);
    expect(root.classList.contains('dark')).toBe(look === 'dark');
    expect(root.style.backgroundColor).toBe(look === 'dark' ? '#2a2a2a' : '#ffffff');
    expect(report.mock.calls).toEqual([[stored]]);
  },
);

it('follows the system only while the setting asks for it', async () => {
  const { theme, setting, report, changeSystem } = await startPage('auto', { dark: false });
  changeSystem(true);
  expect(theme.getCurrentTheme()).toBe('dark');
  setting.value = 'light';
  await nextTick();
  changeSystem(false);
  changeSystem(true);
  expect(theme.getCurrentTheme()).toBe('light');
  expect(report.mock.calls).toEqual([['auto'], ['auto'], ['light']]);
});
