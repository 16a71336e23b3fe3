export interface LoadError {
  kind: 'offline' | 'timeout' | 'server';
  /** The sentence for the user. */
  message: string;
}

/** "network" also stands in the engine's codes ERR_NETWORK_CHANGED and ERR_NETWORK_ACCESS_DENIED. */
export const NO_CONNECTION =
  /ERR_INTERNET_DISCONNECTED|ERR_NAME_NOT_RESOLVED|ERR_CONNECTION|ERR_PROXY|ERR_ADDRESS_UNREACHABLE|Failed to fetch|network/i;

/**
 * Words why a list couldn't be loaded. `what` names the list in the plural: "task lists". Failures
 * with a status are the service's own answers.
 */
export function loadErrorOf(error: unknown, what: string, isOnline: boolean): LoadError {
  const { status, message } = detailsOf(error);
  if (!isOnline || (!status && NO_CONNECTION.test(message))) {
    return {
      kind: 'offline',
      message: `You're offline, so ${what} couldn't be loaded. Check your connection and try again.`,
    };
  }
  if (!status && /timed out/i.test(message)) {
    return {
      kind: 'timeout',
      message: `Lumivane didn't respond in time, so ${what} couldn't be loaded.`,
    };
  }
  const isRefused = status === 401 || status === 403;
  return {
    kind: 'server',
    message: isRefused
      ? `You don't have access to load ${what}. You may need to sign in again.`
      : `Couldn't load ${what}. Try again in a moment.`,
  };
}

function detailsOf(error: unknown): { status?: unknown; message: string } {
  if (typeof error !== 'object' || error === null) return { message: String(error ?? '') };
  const message = 'message' in error ? error.message : error;
  return { status: 'status' in error ? error.status : undefined, message: String(message ?? '') };
}
