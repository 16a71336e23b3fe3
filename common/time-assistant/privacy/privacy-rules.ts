import { escapeForPattern } from '../../values/escape-for-pattern';
import { BROWSER_APPS, normalizeAppId } from '../catalogue/apps';
import { AppList, programOf } from './app-list';
import { cleanText, lowerText } from './clean-text';
import { isPrivateBrowserTitle } from './private-titles';
import { hostOf, siteRule } from './site-rule';

export interface PrivacySettings {
  blockedApps?: unknown;
  blockedSites?: unknown;
  skipPrivateWindows?: unknown;
}

export interface JudgedWindow {
  appName?: string | null;
  processPath?: string | null;
  title?: string | null;
  url?: string | null;
}

export type BlockReason = 'app' | 'private' | 'site';

export interface PrivacyRules {
  /** They let everything through. */
  isEmpty: boolean;
  blockReason(window: JudgedWindow): BlockReason | null;
}

const BROWSER_PROGRAMS: ReadonlySet<string> = new Set(
  `chrome msedge firefox brave opera vivaldi arc safari librewolf waterfox zen floorp thorium
  chromium yandex whale`.split(/\s+/),
);

/** Decides which windows must not be recorded at all. */
export function buildPrivacyRules({
  blockedApps,
  blockedSites,
  skipPrivateWindows,
}: PrivacySettings): PrivacyRules {
  const apps = new AppList(listOf(blockedApps));
  const sites = listOf(blockedSites).flatMap((entry) => {
    const rule = siteRule(entry);
    return rule ? [{ host: rule.host, patterns: rule.terms.map(wholeWords) }] : [];
  });
  const skipsPrivate = skipPrivateWindows === true;

  return {
    isEmpty: apps.ids.size === 0 && sites.length === 0 && !skipsPrivate,
    blockReason(window) {
      const appName = cleanText(window.appName);
      const path = cleanText(window.processPath);
      if (apps.has(appName, path)) return 'app';
      if ((sites.length === 0 && !skipsPrivate) || !isBrowserWindow(appName, path)) return null;

      const title = cleanText(window.title);
      if (skipsPrivate && isPrivateBrowserTitle(title)) return 'private';
      const shownText = lowerText(title);
      const shownHost = window.url ? hostOf(window.url) : null;
      const showsSite = sites.some(
        ({ host, patterns }) =>
          (host && shownHost && `.${shownHost}`.endsWith(`.${host}`)) ||
          patterns.some((pattern) => pattern.test(shownText)),
      );
      return showsSite ? 'site' : null;
    },
  };
}

export function isBrowserWindow(appName: unknown, processPath: unknown): boolean {
  return (
    BROWSER_APPS.has(normalizeAppId(cleanText(appName))) ||
    BROWSER_PROGRAMS.has(normalizeAppId(programOf(cleanText(processPath))))
  );
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

/** Of scripts that put no spaces between words: "银行" is a word of "中国银行". */
const UNSPACED = ['Han', 'Hira', 'Kana', 'Thai', 'Laoo', 'Khmr', 'Mymr']
  .map((script) => `\\p{scx=${script}}`)
  .join('');
const LETTER = `[[\\p{L}\\p{M}\\p{N}]--[${UNSPACED}]]`;

/** "art" blocks "Art - Wikipedia", not "Start page". */
function wholeWords(term: string): RegExp {
  return new RegExp(`(?<!${LETTER})${escapeForPattern(term)}(?!${LETTER})`, 'iv');
}
