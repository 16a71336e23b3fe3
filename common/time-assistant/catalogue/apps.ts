import type { ActivityCategory } from '../records/activity';
import { APP_CATEGORY_MAP } from './app-categories';
import { FRIENDLY_NAMES } from './friendly-names';
import { DOMAIN_CATEGORY_MAP } from './site-categories';
import { longestFirst, tableOf } from './table';

export const CATEGORY_LABELS: Readonly<Record<ActivityCategory, string>> = {
  coding: 'Coding',
  devops: 'DevOps',
  design: 'Design',
  writing: 'Writing',
  research: 'Research',
  communication: 'Communication',
  meeting: 'Meeting',
  planning: 'Planning',
  productivity: 'Productivity',
  ai: 'AI Assistant',
  browsing: 'Browsing',
  other: 'Other',
};

export const CATEGORY_VERBS: Readonly<Record<ActivityCategory, string>> = {
  coding: 'Coding',
  devops: 'Infrastructure work',
  design: 'Design work',
  writing: 'Writing',
  research: 'Research',
  communication: 'Communicating',
  meeting: 'Meeting',
  planning: 'Planning',
  productivity: 'Admin work',
  ai: 'AI-assisted work',
  browsing: 'Web browsing',
  other: 'Working',
};

export const BROWSER_APPS: ReadonlySet<string> = new Set(
  `google-chrome chrome google-chrome-canary chrome-canary firefox firefox-developer-edition
  firefox-nightly librewolf waterfox tor-browser tor safari safari-technology-preview brave
  brave-browser microsoft-edge edge arc dia opera opera-gx vivaldi sigmaos orion zen ladybird`.split(
    /\s+/,
  ),
);

/** Ids that name the same app, with the one that stands for all. */
export const APP_ALIASES = tableOf([
  ['zoom', 'zoom-meetings zoom-meeting zoom-workplace zoom.us zoomus'],
  ['microsoft-teams', 'ms-teams teams-new teams'],
  ['webex', 'webex-meetings cisco-webex ciscospark'],
]);

const APP_KEYS = longestFirst(APP_CATEGORY_MAP);
const SITE_KEYS = longestFirst(DOMAIN_CATEGORY_MAP);

/** The category of an app, or of the site that a browser shows. */
export function classifyAppCategory(appId: string, host?: string | null): ActivityCategory {
  if (!appId) return 'other';
  return (
    APP_CATEGORY_MAP.get(appId) ??
    APP_CATEGORY_MAP.get(APP_KEYS.find((key) => appId.includes(key)) ?? '') ??
    siteCategory(host) ??
    (isBrowser(appId) ? 'browsing' : 'other')
  );
}

function siteCategory(host: string | null | undefined): ActivityCategory | undefined {
  if (!host) return undefined;
  return DOMAIN_CATEGORY_MAP.get(SITE_KEYS.find((key) => host.endsWith(key)) ?? '');
}

const isBrowser = (appId: string): boolean =>
  BROWSER_APPS.has(appId) || [...BROWSER_APPS].some((browser) => appId.includes(browser));

export const resolveAppId = (appId: string): string => APP_ALIASES.get(appId) ?? appId;

export const isMeetingApp = (appId: string): boolean =>
  classifyAppCategory(resolveAppId(appId)) === 'meeting';

export const categoryLabel = (category: string): string =>
  Object.hasOwn(CATEGORY_LABELS, category)
    ? CATEGORY_LABELS[category as ActivityCategory]
    : 'Other';

export const categoryVerb = (category: string): string =>
  Object.hasOwn(CATEGORY_VERBS, category)
    ? CATEGORY_VERBS[category as ActivityCategory]
    : CATEGORY_VERBS.other;

const withoutEnding = (name: string): string => name.replace(/\.exe$/i, '').replace(/\.app$/i, '');

/** The id under which an app is recorded. */
export function normalizeAppId(appName: string | null | undefined): string {
  return appName ? withoutEnding(appName.toLowerCase()).replace(/\s+/g, '-') : 'unknown';
}

/** A day names the same few apps thousands of times. */
const namesOfApps = new Map<string, string>();

/** The name that people know an app by. */
export function friendlyAppName(rawName: string | null | undefined): string {
  if (!rawName) return 'Unknown';
  const name = namesOfApps.get(rawName) ?? findFriendlyName(rawName);
  namesOfApps.set(rawName, name);
  return name;
}

function findFriendlyName(rawName: string): string {
  const key = normalizeAppId(rawName).trim();
  const known = FRIENDLY_NAMES.get(key);
  if (known) return known;
  for (const [id, name] of FRIENDLY_NAMES) if (key.startsWith(`${id}-`)) return name;
  const words = withoutEnding(rawName)
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .replace(/([A-Z]+)([A-Z][a-z])/g, '$1 $2')
    .trim();
  return words || rawName;
}
