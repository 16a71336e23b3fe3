import type { SiteRoute } from '../routes';
import type { HostKind } from './hosts';

interface CompiledRoute {
  route: SiteRoute;
  pattern: RegExp;
}

interface FoundRoute {
  route: SiteRoute;
  params: Record<string, string>;
}

/** Finds the first route that fits a request. */
export class Router {
  private readonly routes: CompiledRoute[];

  constructor(routes: SiteRoute[]) {
    this.routes = routes.map((route) => ({ route, pattern: patternOf(route.path) }));
  }

  find(host: HostKind, method: string, path: string): FoundRoute | undefined {
    for (const { route, pattern } of this.routes) {
      if (route.host !== 'any' && route.host !== host) continue;
      if (route.method !== method && !(route.method === 'GET' && method === 'HEAD')) continue;
      const match = pattern.exec(path);
      if (match) return { route, params: decoded(match.groups ?? {}) };
    }
    return undefined;
  }
}

/** ":name" takes one segment up to what follows it; a last "*" takes the rest. */
function patternOf(path: string): RegExp {
  const source = path
    .replace(/[.+?^${}()|[\]\\]/g, '\\$&')
    .replace(/:([A-Za-z]+)/g, '(?<$1>[^/]+?)')
    .replace(/\*$/, '(?<rest>.*)');
  return new RegExp(`^${source}$`);
}

function decoded(groups: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(groups).map(([name, value]) => [name, decodedSegment(value)]),
  );
}

function decodedSegment(value: string): string {
  try {
    return decodeURIComponent(value);
  } catch {
    return value;
  }
}
