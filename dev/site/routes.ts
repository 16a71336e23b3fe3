import type { IncomingHttpHeaders, ServerResponse } from 'node:http';
import type { FaultSwitchboard } from './faults/switchboard';
import type { Content } from './world/contents';
import type { Installation, Person, Session } from './world/records';
import type { World } from './world/world';

/** One request as the site's handlers see it. */
export interface SiteRequest {
  world: World;
  /** What goes wrong on purpose. */
  faults: FaultSwitchboard;
  method: string;
  /** Full address as the client sees it: https, host without a port. */
  url: URL;
  headers: IncomingHttpHeaders;
  body: Buffer;
  /** What was sent to the storage, of any size; `body` holds its beginning. */
  upload?: Content;
  /** Values of the named parts of the route's path. */
  params: Record<string, string>;
  /** The installation that the host belongs to, if it is one. */
  installation?: Installation;
  /** The signed-in person behind the session cookie or the bearer token. */
  person?: Person;
  /** The session behind the cookie; a bearer token has none. */
  session?: Session;
}

export interface SiteReply {
  status?: number;
  reason?: string;
  headers?: Record<string, string | string[]>;
  /** Records and lists are sent as JSON, text as it is (with the content type given). */
  body?: unknown;
  /** Writes the body itself and ends it, for slow bodies and streams; headers stand above. */
  write?: (response: ServerResponse) => void | Promise<void>;
}

export interface SiteRoute {
  /** Which kind of host answers it; "unknown" ones are below the service's domain and no site. */
  host: 'installation' | 'central' | 'storage' | 'outside' | 'feed' | 'unknown' | 'any';
  method: string;
  /** "/tasks/:id.json"; a last "*" takes the rest. Earlier routes win. */
  path: string;
  /** API paths answer 401 without a session; pages redirect to the sign-in form. */
  access: 'open' | 'api' | 'page';
  answer: (request: SiteRequest) => SiteReply | Promise<SiteReply>;
}
