import { cleanText } from './clean-text';
import { PRIVATE_WINDOW_WORDS } from './private-words';

/** How English browsers mark the titles of private windows. */
export const PRIVATE_TITLE_MARKERS: readonly RegExp[] = [
  /\[InPrivate\]/i,
  /\s[-–—]\s(?:(?:Mozilla )?Firefox\s+)?Private Browsing$/i,
  /\((?:Incognito|Private Browsing)\)$/i,
  /\s[-–—]\s(?:Incognito|InPrivate|Private Browsing)$/i,
];

const IN_BRACKETS = /[(（]([^()（）]+)[)）]$/;
/** Chromium's family adds a word in brackets to its name, whatever the language. */
const MARKED_CHROMIUM =
  /^(?:google chrome|chromium|microsoft edge|brave|opera|vivaldi|yandex)(?: \w+)?\s?[(（][^()（）]+[)）]$/;
/** Firefox's family says it before or after its name, whatever the language. */
const FIREFOX =
  /mozilla firefox|firefox (?:developer edition|nightly|beta)|librewolf|waterfox|floorp|zen browser/;

/** Says whether a browser names its window private, in any of the languages that it speaks. */
export function isPrivateBrowserTitle(title: unknown): boolean {
  const text = cleanText(title);
  if (!text) return false;
  return PRIVATE_TITLE_MARKERS.some((marker) => marker.test(text)) || endsAsPrivate(text);
}

/** The browser speaks at the end of the title, behind the page's own words. */
function endsAsPrivate(title: string): boolean {
  const parts = title
    .normalize('NFC')
    .toLowerCase()
    .split(/\s[-–—]\s/);
  const end = parts.at(-1) ?? '';
  const hasPage = parts.length > 1;
  if (PRIVATE_WINDOW_WORDS.has(IN_BRACKETS.exec(end)?.[1] ?? '')) return true;
  if (hasPage && (PRIVATE_WINDOW_WORDS.has(end) || MARKED_CHROMIUM.test(end))) return true;

  const besideName = end.replace(FIREFOX, '').trim();
  if (besideName === end || !besideName) return false;
  return hasPage || [...PRIVATE_WINDOW_WORDS].some((words) => besideName.includes(words));
}
