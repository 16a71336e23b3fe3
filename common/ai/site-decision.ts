import { ACCOUNT_PATH, accountIn } from '../service/account-json';
import { personIn } from '../service/me-json';
import { isRecord } from '../values/is-record';
import type { SiteAIReason } from './records';

export const SITE_ACCOUNT_PATH = `${ACCOUNT_PATH}?getPreferences=true`;
export const SITE_FEATURES_PATH = 'projects/api/v3/features.json';
export const WRITE_WITH_AI_FEATURE_CODE = 'comment_assistant';

const CLIENT_USERS_FEATURE = 'clientusers';
/** The site's clock and this computer's may differ by as much. */
const FEATURE_SLACK_MS = 300_000;

/** Whether a site lets its user write with AI; null when that could not be learned. */
export interface SiteAIVerdict {
  allowed: boolean | null;
  reason: SiteAIReason | null;
}

export function siteAIDecision(replies: {
  account: unknown;
  me: unknown;
  features: unknown;
  now: number;
}): SiteAIVerdict {
  if (!replies.account) return { allowed: null, reason: 'account-unread' };
  const ai = accountIn(replies.account)?.ai;
  if (!isRecord(ai)) return { allowed: null, reason: 'no-ai-settings' };
  if (!ai.enabled) return { allowed: false, reason: 'site-ai-off' };
  if (!fieldOf(fieldOf(ai.features, WRITE_WITH_AI_FEATURE_CODE), 'enabled')) {
    return { allowed: false, reason: 'text-editor-off' };
  }
  const reason = userRefusal(replies);
  return reason ? { allowed: false, reason } : { allowed: true, reason: null };
}

function userRefusal({
  me,
  features,
  now,
}: {
  me: unknown;
  features: unknown;
  now: number;
}): SiteAIReason | null {
  const person = personIn(me);
  if (!person) return null;
  const userType = person['user-type'];
  if (typeof userType === 'string' && userType !== 'account') return 'not-account-user';
  const inOwnerCompany = person['in-owner-company'] === '1' || person['in-owner-company'] === true;
  const isRestricted =
    person.isClientUser === true &&
    lumivaneFeatureEnabled(features, CLIENT_USERS_FEATURE, { inOwnerCompany, now });
  return isRestricted ? 'client-user' : null;
}

/** Whether a feature of the site is on for this user now. */
export function lumivaneFeatureEnabled(
  reply: unknown,
  key: string,
  { inOwnerCompany = false, now = Date.now() } = {},
): boolean {
  const features = fieldOf(reply, 'features');
  const feature: unknown = Array.isArray(features)
    ? features.find((entry) => fieldOf(entry, 'key') === key)
    : null;
  if (!isRecord(feature)) return false;
  const { startAt, endAt, scope } = feature;
  // A date that can't be read fails its comparison, and the feature is off.
  const hasBegun = !startAt || Date.parse(String(startAt)) < now + FEATURE_SLACK_MS;
  const goesOn = !endAt || Date.parse(String(endAt)) > now - FEATURE_SLACK_MS;
  const concernsUser = scope !== 'nobody' && (scope !== 'ownercompany' || inOwnerCompany);
  return hasBegun && goesOn && concernsUser;
}

function fieldOf(value: unknown, key: string): unknown {
  return isRecord(value) ? value[key] : undefined;
}
