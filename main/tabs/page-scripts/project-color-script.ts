import { pageScript } from './page-script';

export interface ProjectOnPage {
  isProjectPage: boolean;
  /** "#" and six digits. */
  color: string | null;
}

/** Runs in a page. Styles are known without a layout, so it also works out of sight. */
function readProject(): ProjectOnPage {
  const byIdentifier = (test: string): string => `[data-identifier${test}]`;

  function toHex(color: string): string | null {
    const numbers = (color.match(/[\d.]+/g) ?? []).map(Number);
    const isTransparent = numbers[3] === 0;
    const hex = (part: number): string => Math.trunc(part).toString(16).padStart(2, '0');
    const digits = color.startsWith('#')
      ? color
          .slice(1)
          .toLowerCase()
          .replace(/^(.)(.)(.)$/, '$1$1$2$2$3$3')
          .slice(0, 6)
      : numbers.slice(0, 3).map(hex).join('');
    return /^[0-9a-f]{6}$/.test(digits) && !isTransparent ? `#${digits}` : null;
  }

  /** The header has the icon a few levels above its buttons. */
  function headerIcon(): Element | null {
    const star = byIdentifier('="project-header-star-icon"');
    const button = byIdentifier('^="project-toolbar-button"');
    let level = document.querySelector(`${star}, ${button}`)?.parentElement;
    for (let climbed = 0; level && climbed < 3; climbed++, level = level.parentElement) {
      const icon = level.querySelector(byIdentifier('="project-icon"'));
      if (icon) return icon;
    }
    return null;
  }

  const icon = headerIcon();
  if (icon) return { isProjectPage: true, color: toHex(getComputedStyle(icon).backgroundColor) };

  const classic = document.querySelector('.w-toolbar.pageHeader [style*="--bg-color"]');
  const [, color] =
    /--bg-color:\s*(#[0-9a-f]{3,6})/i.exec(classic?.getAttribute('style') ?? '') ?? [];
  if (color) return { isProjectPage: true, color: toHex(color) };

  const { pathname, search, hash } = location;
  const isProjectPage = /\/projects\/\d+(?:[/?#]|$)|[?&]projectId=\d+/.test(
    pathname + search + hash,
  );
  return { isProjectPage, color: null };
}

export const PROJECT_SCRIPT = pageScript(readProject);
