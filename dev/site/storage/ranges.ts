interface ByteRange {
  from: number;
  /** The first byte after it. */
  to: number;
}

/**
 * The part of a body that a request asks for: undefined = all of it, "outside" = none of it. A
 * range counts only while the body is still the one that the client began with.
 */
export function rangeOf(
  headers: { range?: string; 'if-range'?: string | string[] },
  size: number,
  validator: string,
): ByteRange | 'outside' | undefined {
  const match = /^bytes=(\d*)-(\d*)$/.exec(headers.range ?? '');
  const isOutdated = headers['if-range'] !== undefined && headers['if-range'] !== validator;
  if (!match || isOutdated || (!match[1] && !match[2])) return undefined;
  const from = match[1] ? Number(match[1]) : Math.max(0, size - Number(match[2]));
  const to = match[1] && match[2] ? Math.min(size, Number(match[2]) + 1) : size;
  return from < to ? { from, to } : 'outside';
}
