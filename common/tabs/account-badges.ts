import type { AccountMenuEntry } from '../accounts/records';
import type { SavedTab } from './records';
import { colorDistance, parseColor, siteRingColor } from './site-colors';
import { isHomeTab } from './special-tabs';

/*
 * How the strip tells tabs of several accounts apart: an avatar on the tabs of other accounts, with
 * a badge of letters where two accounts look alike.
 */

type OwnedTab = Pick<SavedTab, 'id' | 'isHomeTab' | 'type' | 'accountUuid'>;

export function tabShowsAvatar(tab: OwnedTab, stripAccountUuid: string | null): boolean {
  const { type, accountUuid } = tab;
  return !type && !isHomeTab(tab) && Boolean(accountUuid) && accountUuid !== stripAccountUuid;
}

export function stripHasMixedAccounts(
  tabs: readonly Pick<OwnedTab, 'type' | 'accountUuid'>[],
): boolean {
  const owners = tabs.flatMap(({ type, accountUuid }) => (!type && accountUuid) || []);
  return new Set(owners).size > 1;
}

/** Colours nearer to each other than this look the same in a ring. */
const ALIKE_DISTANCE = 50;

/** Badges by account id, for the accounts that look like another one of the list. */
export function lookAlikeSiteBadges(entries: readonly AccountMenuEntry[]): Map<string, string> {
  const known = entries.filter(({ uuid }) => uuid);
  const alike = known.filter((entry) =>
    known.some((other) => other !== entry && looksAlike(entry, other)),
  );
  const badges = new Map<string, string>();
  const taken = new Set<string>();
  for (const entry of alike) {
    const candidates = badgeCandidates(entry);
    const badge = candidates.find((candidate) => !taken.has(candidate));
    const chosen = badge ?? numberedBadge(candidates[0], taken);
    taken.add(chosen);
    badges.set(entry.uuid, chosen);
  }
  return badges;
}

function looksAlike(a: AccountMenuEntry, b: AccountMenuEntry): boolean {
  const [name, otherName] = [a, b].map((entry) => entry.name.trim().toLowerCase());
  if (name && name === otherName) return true;
  const [color, otherColor] = [a, b].map((entry) => parseColor(siteRingColor(entry)));
  return color && otherColor ? colorDistance(color, otherColor) < ALIKE_DISTANCE : false;
}

function numberedBadge(candidate = '#', taken: ReadonlySet<string>): string {
  const [letter = '#'] = candidate;
  let number = 2;
  while (taken.has(`${letter}${number}`)) number += 1;
  return `${letter}${number}`;
}

/** Two letters of the account's name, and two of its site's. */
export function badgeCandidates({ name, url }: Pick<AccountMenuEntry, 'name' | 'url'>): string[] {
  const [first = '', second] = name.split(/[^\p{L}\p{N}]+/u).filter(Boolean);
  const fromName = second
    ? firstLetters(first, 1) + firstLetters(second, 1)
    : firstLetters(first, 2);
  return [fromName, firstLetters(siteLabel(url), 2)]
    .filter(Boolean)
    .map((letters) => letters.toUpperCase());
}

function firstLetters(word: string, count: number): string {
  return [...word].slice(0, count).join('');
}

/** The first label of the site's host; empty for an IP address. */
function siteLabel(url: string): string {
  const host = URL.canParse(url) ? new URL(url).hostname : '';
  if (/^[\d.]*$/.test(host) || host.includes(':')) return '';
  return host.replace(/^www\./, '').split('.')[0] ?? '';
}
