import { expect, it } from 'vitest';
import { ROUTES } from './index';
import type { SiteRoute } from './routes';
import { Router } from './server/router';

const exampleOf = ({ path }: SiteRoute): string =>
  path.replace(/:[A-Za-z]+/g, '7').replace(/\*$/, 'some/page');

it('lead every path to its own answer, past all earlier ones', () => {
  const router = new Router(ROUTES);
  const hidden = ROUTES.flatMap((route) => {
    const host = route.host === 'any' ? 'installation' : route.host;
    const found = router.find(host, route.method, exampleOf(route))?.route;
    return found === route ? [] : [`${route.method} ${route.path} answered by ${found?.path}`];
  });
  expect(hidden).toEqual([]);
});
