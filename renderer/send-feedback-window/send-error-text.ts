import { BUILD_CONFIG } from '@common/build-config';
import type { ApiErrorDetails } from '@common/requests/records';

const NOT_SENT = "Couldn't send your feedback. Check your connection and try again.";

export const MAY_HAVE_ARRIVED =
  "Lumivane didn't confirm your feedback arrived, but it may have. Support replies by email to anything that arrives, so wait before sending it again.";

/** What a person is told of feedback that failed, and whether it may have arrived all the same. */
export function sendErrorText({ status, notSent, maybeSaved }: ApiErrorDetails): string {
  if (notSent) return NOT_SENT;
  if (maybeSaved || (status && status >= 500)) return MAY_HAVE_ARRIVED;
  if (status === 401) {
    return "You're signed out of this site. Sign in again, then send your feedback.";
  }
  return status
    ? `Lumivane couldn't accept this feedback (error ${status}). Please contact support at ${BUILD_CONFIG.supportSite}.`
    : NOT_SENT;
}
