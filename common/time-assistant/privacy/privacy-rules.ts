import { escapeForPattern } from '../../values/escape-for-pattern';
import { BROWSER_APPS, normalizeAppId } from '../catalogue/apps';
import { cleanText } from './clean-text';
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
  const apps = new Set(listOf(blockedApps).flatMap(appNames));
  const sites = listOf(blockedSites).flatMap((entry) => {
    const rule = siteRule(entry);
    return rule ? [{ host: rule.host, patterns: rule.terms.map(wholeWords) }] : [];
  });
  const skipsPrivate = skipPrivateWindows === true;

  const isBlockedApp = (appName: string, path: string): boolean => {
    const program = programName(path);
    return (
      apps.has(appName.toLowerCase()) ||
      (program !== '' && (apps.has(program) || apps.has(`${program}.exe`)))
    );
  };

  return {
    isEmpty: apps.size === 0 && sites.length === 0 && !skipsPrivate,
    blockReason(window) {
      const appName = cleanText(window.appName);
      const path = cleanText(window.processPath);
      if (isBlockedApp(appName, path)) return 'app';
      if ((sites.length === 0 && !skipsPrivate) || !isBrowserWindow(appName, path)) return null;

      const title = cleanText(window.title);
      if (skipsPrivate && isPrivateBrowserTitle(title)) return 'private';
      const shownHost = window.url ? hostOf(window.url) : null;
      const showsSite = sites.some(
        ({ host, patterns }) =>
          (host && shownHost && `.${shownHost}`.endsWith(`.${host}`)) ||
          patterns.some((pattern) => pattern.test(title)),
      );
      return showsSite ? 'site' : null;
    },
  };
}

export function isBrowserWindow(appName: unknown, processPath: unknown): boolean {
  return (
    BROWSER_APPS.has(normalizeAppId(cleanText(appName))) ||
    BROWSER_PROGRAMS.has(programName(cleanText(processPath)))
  );
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const withoutEnding = (name: string): string => name.replace(/\.(?:exe|app)$/, '');

/** An entry may name the app or its program. */
function appNames(entry: unknown): string[] {
  const name = cleanText(entry).toLowerCase();
  return name ? [name, withoutEnding(name)] : [];
}

const programName = (path: string): string =>
  withoutEnding((path.split(/[/\\]/).at(-1) ?? '').toLowerCase());

/** "art" blocks "Art - Wikipedia", not "Start page". */
function wholeWords(term: string): RegExp {
  return new RegExp(`(?<![\\p{L}\\p{N}])${escapeForPattern(term)}(?![\\p{L}\\p{N}])`, 'iu');
}
