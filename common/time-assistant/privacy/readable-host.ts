/**
 * A host as titles show it. Browsers copy the address of "müller.de" as "xn--mller-kva.de": the plain
 * letters, and in numbers which others go where (Punycode, RFC 3492).
 */
export const readableHost = (host: string): string =>
  host.replace(/(?<=^|\.)xn--([^.]+)/g, (label, code: string) => {
    try {
      return decode(code);
    } catch {
      return label;
    }
  });

/** Throws at what is no such code. */
function decode(code: string): string {
  const end = code.lastIndexOf('-');
  const letters = [...code.slice(0, Math.max(end, 0))];
  let letter = 128;
  let place = 0;
  let bias = 72;
  for (let index = end + 1; index < code.length;) {
    const before = place;
    for (let weight = 1, base = 36; ; base += 36) {
      const digit = (Number.parseInt(code.charAt(index), 36) + 26) % 36;
      index += 1;
      place += digit * weight;
      const threshold = Math.min(Math.max(base - bias, 1), 26);
      if (!(digit >= threshold)) break;
      weight *= 36 - threshold;
    }
    const count = letters.length + 1;
    bias = biasAfter(place - before, { count, isFirst: before === 0 });
    letter += Math.floor(place / count);
    place %= count;
    letters.splice(place, 0, String.fromCodePoint(letter));
    place += 1;
  }
  return letters.join('');
}

function biasAfter(step: number, { count, isFirst }: { count: number; isFirst: boolean }): number {
  let rest = Math.floor(step / (isFirst ? 700 : 2));
  rest += Math.floor(rest / count);
  let bias = 0;
  for (; rest > 455; bias += 36) rest = Math.floor(rest / 35);
  return bias + Math.floor((36 * rest) / (rest + 38));
}
