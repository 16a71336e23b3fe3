import { createHash } from 'node:crypto';
import type { SiteReply, SiteRequest, SiteRoute } from '../routes';

function refusal(error: string, description: string, status = 400): SiteReply {
  return { status, body: { error, error_description: description, status } };
}

function readFields(body: Buffer): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(body.toString('utf8'));
    return value && typeof value === 'object' ? { ...value } : {};
  } catch {
    return {};
  }
}

/** Trades the code of the browser road, with the secret behind its challenge, for a token. */
function token({ world, body }: SiteRequest): SiteReply {
  const fields = readFields(body);
  const { grant_type: grantType, code, client_id: clientId, code_verifier: verifier } = fields;
  if (grantType !== 'authorization_code' || typeof code !== 'string') {
    return refusal('invalid_request', 'An authorization request needs its grant type and code');
  }
  // Taken before anything is checked: a wrong guess must not leave the code usable.
  const found = world.signIns.redeemCode('authorization', code);
  if (!found) return refusal('invalid_grant', 'The authorization code is unknown or expired');
  if (clientId !== found.clientId) return refusal('invalid_client', 'Unknown client', 401);
  const challenge = createHash('sha256').update(String(verifier)).digest('base64url');
  if (challenge !== found.codeChallenge || fields.redirect_uri !== found.redirectUri) {
    return refusal('invalid_grant', 'The code_verifier does not match');
  }
  const person = world.personOf(found);
  if (!person) return refusal('invalid_grant', 'The account is gone');
  const site = world.installationOf(person);
  const address = `https://${site.host}/`;
  return {
    headers: { 'Cache-Control': 'no-store' },
    body: {
      access_token: world.signIns.issueCode('access-token', person).code,
      token_type: 'Bearer',
      installation: {
        id: site.id,
        name: site.companyName,
        region: site.region.startsWith('eu') ? 'EU' : 'US',
        url: address,
        apiEndPoint: address,
      },
      user: { id: String(person.id), firstName: person.firstName, lastName: person.lastName },
    },
  };
}

export const tokenRoutes: SiteRoute[] = [
  {
    host: 'central',
    method: 'POST',
    path: '/launchpad/v1/token.json',
    access: 'open',
    answer: token,
  },
];
