import { readFileSync } from 'node:fs';
import path from 'node:path';
import { colorContrast } from '@common/tabs/site-colors';
import { expect, it } from 'vitest';

const css = readFileSync(path.join(import.meta.dirname, 'theme.css'), 'utf8');

/** A token's colour; one that differs by theme holds both. */
function colourOf(token: string, theme: 'light' | 'dark'): string {
  const value = new RegExp(`--color-${token}: (.+);`).exec(css)?.[1] ?? '';
  const [light, dark = light] = value.match(/#[0-9a-f]{6}/g) ?? [];
  return (theme === 'light' ? light : dark) ?? '';
}

it.each([
  ['light', 'background', ['text-secondary', 'text-tertiary', 'text-muted', 'danger-text']],
  ['light', 'neutral-100', ['text-secondary', 'text-muted', 'link', 'link-hover']],
  ['dark', 'background-dark-modal', ['text-dark-secondary', 'text-dark-tertiary']],
  ['dark', 'background-dark-hover', ['link', 'link-hover', 'danger-text', 'text-dark-secondary']],
  ['dark', 'primary-dark-bg', ['link', 'text-dark-primary']],
] as const)('keeps text readable in the %s theme on %s', (theme, background, texts) => {
  const contrasts = texts.map((text) =>
    colorContrast(colourOf(text, theme), colourOf(background, theme)),
  );
  expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(4.5);
});
