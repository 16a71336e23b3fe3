/**
 * Whether an address matches one of Electron's match patterns, such as "https://*.example.org/*":
 * a scheme, a host with an optional port, and a path in which "*" stands for anything.
 */
export function addressTest(patterns: readonly string[]): (address: string) => boolean {
  const expressions = patterns.map(expressionOf);
  return (address) => expressions.some((expression) => expression.test(address));
}

function expressionOf(pattern: string): RegExp {
  if (pattern === '<all_urls>') return /^/;
  const [, scheme = '', host = '', path = '/*'] =
    /^([^:]+):\/\/([^/]*)(\/.*)?$/.exec(pattern) ?? [];
  if (!scheme) throw new Error(`"${pattern}" is no match pattern`);
  const ofScheme = scheme === '*' ? '(?:https?|wss?)' : escaped(scheme);
  const ofHost = host.startsWith('*.')
    ? `(?:[^/]+\\.)?${withStars(host.slice(2), '[^/]*')}`
    : withStars(host, '[^/]*');
  const ofPort = host.includes(':') ? '' : '(?::\\d+)?';
  return new RegExp(`^${ofScheme}://${ofHost}${ofPort}${withStars(path, '.*')}$`, 'i');
}

function withStars(text: string, star: string): string {
  return text.split('*').map(escaped).join(star);
}

function escaped(text: string): string {
  return text.replace(/[.+?^${}()|[\]\\]/g, '\\$&');
}
