import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';

/** What proves that a code belongs to a sign-in of this app. It lives in memory only. */
export interface SignInSecrets {
  state: string;
  codeVerifier: string;
  codeChallenge: string;
}

export function createSignInSecrets(): SignInSecrets {
  const codeVerifier = randomBytes(32).toString('base64url');
  return {
    state: randomBytes(32).toString('base64url'),
    codeVerifier,
    codeChallenge: codeChallengeFor(codeVerifier),
  };
}

/** Method S256 of RFC 7636. */
export function codeChallengeFor(codeVerifier: string): string {
  return createHash('sha256').update(codeVerifier, 'ascii').digest('base64url');
}

export function statesEqual(a: unknown, b: unknown): boolean {
  if (typeof a !== 'string' || typeof b !== 'string') return false;
  const [first, second] = [Buffer.from(a), Buffer.from(b)];
  return first.length === second.length && timingSafeEqual(first, second);
}
