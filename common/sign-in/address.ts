export function parseAddress(address: string | null | undefined): URL | null {
  return address && URL.canParse(address) ? new URL(address) : null;
}

export function parseWebAddress(address: string | null | undefined): URL | null {
  const url = parseAddress(address);
  return url?.protocol === 'https:' || url?.protocol === 'http:' ? url : null;
}

/** Matches a path that holds one of the words as a whole segment, in any letter case. */
export function segmentPattern(words: readonly string[]): RegExp {
  return new RegExp(`(?:^|/)(?:${words.join('|')})(?=/|$)`, 'i');
}
