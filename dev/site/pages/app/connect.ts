import type { SiteRoute } from '../../routes';
import { redirect } from '../document';
import { page } from './visit';

/** Where the site's own integrations begin; each sends the window to its maker. */
const STARTS = [
  '/synthesis/:integration/oauth',
  '/synthesis/:integration/install',
  '/ai/agentic/api/v1/appmixer-proxy/:integration/oauth2',
  '/projects/api/v3/reporting/oauth/:integration',
];

export const connectRoutes: SiteRoute[] = STARTS.map((path) =>
  page(path, ({ url, params }) => {
    const integration = params.integration ?? '';
    const query = new URLSearchParams({
      client_id: integration,
      response_type: 'code',
      redirect_uri: `${url.origin}/app/developer?connected=${integration}`,
    });
    return redirect(`https://connect.partner.example/oauth/authorize?${query}`);
  }),
);
