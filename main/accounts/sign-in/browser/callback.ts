const SCHEME_AND_HOST = /^\s*lumivane:\/\/(?:[^/?#]*@)?auth(?::[^/?#]*)?(?=[/?#\s]|$)/i;
const MAX_LENGTH = 4096;
const MAX_DESCRIPTION_LENGTH = 200;

const STATE = /^[A-Za-z0-9_-]{16,128}$/;
const CODE = /^[A-Za-z0-9._~-]{8,512}$/;
const ERROR_CODE = /^[A-Za-z0-9_.-]{1,64}$/;

/** What the browser brought back. Only a state of the right form is kept. */
export type SignInCallback =
  | { kind: 'code'; code: string; state: string }
  | { kind: 'error'; error: string; description: string; state: string | null }
  | { kind: 'invalid'; reason: string; state: string | null };

/**
 * Whether a link is meant for the sign-in, whatever else it carries: one with a port or a path is
 * told apart later, and never opened as a document.
 */
export function isBrowserSignInCallback(text: unknown): text is string {
  return typeof text === 'string' && SCHEME_AND_HOST.test(text);
}

export function isErrorCode(text: string): boolean {
  return ERROR_CODE.test(text);
}

export function parseBrowserSignInCallback(address: string): SignInCallback {
  const invalid = (reason: string, state: string | null = null): SignInCallback => ({
    kind: 'invalid',
    reason,
    state,
  });

  if (!isBrowserSignInCallback(address)) return invalid('not a sign-in callback');
  const link = address.trim();
  if (link.length > MAX_LENGTH) return invalid('too long');
  if (!URL.canParse(link)) return invalid('unparseable');
  const { username, password, port, pathname, searchParams } = new URL(link);
  if (username || password || port) return invalid('unexpected authority');
  if (pathname !== '' && pathname !== '/') return invalid('unexpected path');
  for (const name of ['code', 'state', 'error', 'error_description']) {
    if (searchParams.getAll(name).length > 1) return invalid(`repeated ${name}`);
  }

  const givenState = searchParams.get('state');
  const state = givenState !== null && STATE.test(givenState) ? givenState : null;
  const error = searchParams.get('error');
  if (error !== null) {
    if (!isErrorCode(error)) return invalid('bad error', state);
    const description = cleanDescription(searchParams.get('error_description') ?? '');
    return { kind: 'error', error, description, state };
  }
  if (state === null) return invalid(givenState === null ? 'no state' : 'bad state');
  const code = searchParams.get('code');
  if (code === null) return invalid('no code', state);
  return CODE.test(code) ? { kind: 'code', code, state } : invalid('bad code', state);
}

/** Text of the service's own, made fit for one line of a prompt. */
export function cleanDescription(text: string): string {
  const line = text
    // eslint-disable-next-line no-control-regex -- They are what is taken out.
    .replace(/[\u0000-\u001f\u007f-\u009f]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return line.length > MAX_DESCRIPTION_LENGTH
    ? `${line.slice(0, MAX_DESCRIPTION_LENGTH - 1)}…`
    : line;
}
