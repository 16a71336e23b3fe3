import { ME_PATH } from '@common/service/me-json';
import type { Session } from 'electron';
import { holdsSession } from '../cookies/auth-cookie';
import { logSession } from '../session-log';
import { send } from './send';

const PROFILE_TIMEOUT_MS = 30_000;

/**
 * Asks for the profile with an access token; the service sets the session cookie in its answer.
 * Rejects when no session came of it.
 */
export async function requestSession(options: {
  session: Session;
  accountUuid: string;
  accessToken: string;
  apiEndPoint: string;
}): Promise<true> {
  const { session, accountUuid, accessToken, apiEndPoint } = options;
  const failed = (what: string): Error => new Error(`[SessionManager] setAuthCookie: ${what}`);

  const outcome = await send({
    // The token must not reach another host: early records may lack the last slash.
    url: `${apiEndPoint.replace(/\/$/, '')}/${ME_PATH}`,
    session,
    withCookies: true,
    headers: { Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' },
    timeoutMs: PROFILE_TIMEOUT_MS,
    maxAnswerBytes: 0,
  });
  switch (outcome.kind) {
    case 'answered':
      break;
    case 'unsent':
      logSession('ERROR', 'Failed to set auth cookie', { message: outcome.message });
      throw failed(outcome.message);
    case 'failed':
      logSession('ERROR', 'Error making authenticated request', { message: outcome.message });
      throw failed(outcome.message);
    case 'timed-out':
      throw failed(`no answer from /${ME_PATH} for account ${accountUuid}`);
    default:
      throw failed(`response aborted for account ${accountUuid}`);
  }

  const { status } = outcome.answer;
  if (status < 200 || status > 299) {
    throw failed(`/${ME_PATH} returned status ${status} for account ${accountUuid}`);
  }
  if (!(await holdsSession(session, new URL(apiEndPoint).hostname))) {
    throw failed(
      `no session cookie in partition for account ${accountUuid} despite ${status} response`,
    );
  }
  return true;
}
