/* Versions may carry one leading "v". */

const VALID = /^\d+\.\d+\.\d+(-[a-z\d.-]+)?$/i;

export const stripPrefix = (version: string | null | undefined): string =>
  (version ?? '').replace(/^v/, '');

export const isValid = (version: string | null | undefined): boolean =>
  VALID.test(stripPrefix(version));

export function parse(version: string): { release: string; prerelease: string } {
  const [release = '', prerelease = ''] = stripPrefix(version).split('-');
  return { release, prerelease };
}

export const isPrerelease = (version: string): boolean => parse(version).prerelease !== '';

/** Negative when `a` comes before `b`. */
export function compare(a: string, b: string): number {
  const [first, second] = [parse(a), parse(b)];
  const [ownParts, otherParts] = [partsOf(first.release), partsOf(second.release)];
  for (let place = 0; place < Math.max(ownParts.length, otherParts.length); place += 1) {
    const difference = (ownParts[place] ?? 0) - (otherParts[place] ?? 0);
    if (difference) return difference;
  }
  return comparePrereleases(first.prerelease, second.prerelease);
}

export const compareDescending = (a: string, b: string): number => compare(b, a);

function partsOf(release: string): number[] {
  return release.split('.').map((part) => parseInt(part, 10) || 0);
}

/** The release itself comes after all that led to it. */
function comparePrereleases(a: string, b: string): number {
  if (a === b) return 0;
  if (!a || !b) return a ? -1 : 1;
  const [own, other] = [a.split('.'), b.split('.')];
  for (const [place, part] of own.entries()) {
    const counterpart = other[place];
    if (counterpart === undefined) return 1;
    const difference = compareIdentifiers(part, counterpart);
    if (difference) return difference;
  }
  return own.length - other.length;
}

function compareIdentifiers(a: string, b: string): number {
  const isNumber = (part: string) => /^\d+$/.test(part);
  if (isNumber(a) && isNumber(b)) return Number(a) - Number(b);
  if (isNumber(a) !== isNumber(b)) return isNumber(a) ? -1 : 1;
  return a === b ? 0 : a < b ? -1 : 1;
}

/** The release after this one. */
export function bumpPatch(version: string): string {
  const [major = 0, minor = 0, patch = 0] = partsOf(parse(version).release);
  return `${major}.${minor}.${patch + 1}`;
}

/** The highest, the first of equal ones. */
export function max(versions: readonly string[]): string | undefined {
  return versions.reduce<string | undefined>(
    (highest, version) =>
      highest === undefined || compare(version, highest) > 0 ? version : highest,
    undefined,
  );
}
