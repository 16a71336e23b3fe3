import type { SiteReply, SiteRequest, SiteRoute } from '../routes';
import type { Installation, Person } from '../world/records';

/** A request of a signed-in person to a site. */
export interface ApiRequest extends SiteRequest {
  installation: Installation;
  person: Person;
}

export function api(
  method: SiteRoute['method'],
  path: string,
  answer: (request: ApiRequest) => SiteReply | Promise<SiteReply>,
): SiteRoute {
  return {
    host: 'installation',
    method,
    path,
    access: 'api',
    answer(request) {
      const { installation, person } = request;
      if (!installation || !person) throw new Error(`${path} needs a signed-in person`);
      return answer({ ...request, installation, person });
    },
  };
}
