import type { IncomingHttpHeaders } from 'node:http';
import type { Person, Session } from '../world/records';
import type { World } from '../world/world';

export const SESSION_COOKIE = 'lv-auth';

interface Identity {
  person?: Person;
  session?: Session;
}

/** Who sends a request: the session cookie counts, else the bearer token of an older version. */
export function identityOf(headers: IncomingHttpHeaders, host: string, world: World): Identity {
  for (const value of cookieValues(headers.cookie ?? '', SESSION_COOKIE)) {
    const session = world.signIns.sessionOf(value, host);
    if (session) return { session, person: world.personOf(session) };
  }
  const bearer = /^Bearer (.+)$/i.exec(headers.authorization ?? '')?.[1];
  const person = bearer ? world.signIns.personOfAccessToken(bearer) : undefined;
  const isAtHome = world.installationAt(host)?.id === person?.installationId;
  return isAtHome ? { person } : {};
}

/** The cookie as a site sets it: for its own host only, and lasting beyond a restart. */
export function sessionCookie(session: Session): string {
  const expires = new Date(session.expiresAt).toUTCString();
  return `${SESSION_COOKIE}=${session.token}; Path=/; Expires=${expires}; Secure; HttpOnly`;
}

/** A domain-wide cookie may stand beside the host's own one under the same name. */
function cookieValues(header: string, name: string): string[] {
  return header
    .split(';')
    .map((pair) => pair.trim())
    .filter((pair) => pair.startsWith(`${name}=`))
    .map((pair) => pair.slice(name.length + 1));
}
