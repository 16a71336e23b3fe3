type Matches = (address: URL) => boolean;

const webSchemes = new Set(['http:', 'https:', 'ws:', 'wss:', 'ftp:']);

function hostMatcher(host: string): Matches {
  if (host === '*') return () => true;
  const wanted = host.replace(/^\*\./, '').toLowerCase();
  if (wanted === host.toLowerCase()) return ({ hostname }) => hostname === wanted;
  return ({ hostname }) => hostname === wanted || hostname.endsWith(`.${wanted}`);
}

function pathMatcher(path: string): Matches {
  const text = path.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replace(/\*/g, '.*');
  const pattern = new RegExp(`^${text}$`);
  return ({ pathname, search }) => pattern.test(pathname + search);
}

const known = new Map<string, Matches>();

/** Reads a match pattern such as "*://*.example.com/tasks/*"; throws when it is none. */
export function urlPattern(pattern: string): Matches {
  const matches = known.get(pattern) ?? read(pattern);
  known.set(pattern, matches);
  return matches;
}

function read(pattern: string): Matches {
  if (pattern === '<all_urls>') return () => true;
  const parts = /^(\*|[a-z][a-z\d+.-]*):\/\/(\*|(?:\*\.)?[^/*:]+|)(?::(\d+|\*))?(\/.*)$/i.exec(
    pattern,
  );
  const [, scheme = '', host = '', port = '*', path = ''] = parts ?? [];
  const isFile = scheme.toLowerCase() === 'file';
  if (!parts || (host === '' && !isFile)) throw new TypeError(`Invalid url pattern ${pattern}`);
  const isHost = isFile ? () => true : hostMatcher(host);
  const isPath = pathMatcher(path);
  const isScheme: Matches = ({ protocol }) =>
    scheme === '*' ? webSchemes.has(protocol) : protocol === `${scheme.toLowerCase()}:`;
  return (address) =>
    isScheme(address) &&
    isHost(address) &&
    (port === '*' || portOf(address) === port) &&
    isPath(address);
}

const usualPorts: Record<string, string> = { 'http:': '80', 'https:': '443' };
const portOf = ({ port, protocol }: URL): string => port || (usualPorts[protocol] ?? '');
