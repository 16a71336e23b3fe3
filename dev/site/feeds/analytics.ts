import type { SiteRoute } from '../routes';

/**
 * The analytics maker's agent, as far as its callers see it: it works off the calls that waited for
 * it and reports each one, so that the request log shows them.
 */
const AGENT = `(() => {
  const key = document.currentScript.src.split('/').at(-2);
  const waiting = (window.pendo && window.pendo._q) || [];
  let isReady = false;
  // As a picture: the policy of the calling page admits these, but no requests to this host.
  const report = (name, args) => {
    const query = new URLSearchParams({ name, args: JSON.stringify(args) });
    new Image().src = 'https://data.analytics.example/data/' + key + '.gif?' + query;
  };
  const pendo = { _q: [], isReady: () => isReady };
  for (const name of ['initialize', 'identify', 'updateOptions', 'pageLoad', 'track']) {
    pendo[name] = (...args) => {
      if (name === 'initialize') isReady = true;
      report(name, args);
    };
  }
  window.pendo = Object.assign(window.pendo || {}, pendo);
  for (const [name, ...args] of waiting) window.pendo[name]?.(...args);
})();
`;

export const analyticsRoutes: SiteRoute[] = [
  {
    host: 'outside',
    method: 'GET',
    path: '/agent/static/:key/:file.js',
    access: 'open',
    answer: () => ({ headers: { 'Content-Type': 'text/javascript; charset=utf-8' }, body: AGENT }),
  },
  {
    host: 'outside',
    method: 'GET',
    path: '/data/:key.gif',
    access: 'open',
    answer: () => ({ status: 204 }),
  },
];
