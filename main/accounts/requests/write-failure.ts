const OFFLINE_ERRORS = ['net::ERR_INTERNET_DISCONNECTED', 'net::ERR_NAME_NOT_RESOLVED'];

interface WriteFailure {
  /** The network layer's text, such as "net::ERR_CONNECTION_RESET". */
  error: string;
  /** Whether the computer knew itself offline before the request was made. */
  offlineAtStart: boolean;
  /** The request could not even be made. */
  threw: boolean;
  /** The service had taken the request and led it on to another address. */
  afterRedirect?: boolean;
}

/**
 * What an unanswered write may have done. "Not sent" is said only where nothing can have left: a
 * refused connection isn't enough, since the network layer tries again by itself when a kept
 * connection breaks after the first try was sent.
 */
export function writeFailureOutcome(failure: WriteFailure): {
  maybeSaved: boolean;
  notSent: boolean;
} {
  const { error, offlineAtStart, threw, afterRedirect = false } = failure;
  const neverLeft =
    threw ||
    /^net::ERR_CERT_[A-Z_]+$/.test(error) ||
    (offlineAtStart && OFFLINE_ERRORS.includes(error));
  const notSent = neverLeft && !afterRedirect;
  return { maybeSaved: !notSent, notSent };
}

const WRITES = new Set(['POST', 'PUT', 'PATCH', 'DELETE']);

export function isWrite(method: string): boolean {
  return WRITES.has(method);
}
