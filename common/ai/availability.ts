import { AIError } from './errors';
import type { AIAccountState, SiteAIReason } from './records';

/** What decides whether one account may ask the AI now. */
export interface AIGateState {
  policy?: 'on' | 'off';
  enabled?: boolean;
  account?: AIAccountState | null;
}

type Unavailable =
  'policy' | 'switched-off' | 'not-on-plan' | 'site-user-type' | 'site-off' | 'checking';

export type AIAvailability =
  { available: true; reason: null } | { available: false; reason: Unavailable };

/** The site's reasons that concern this user rather than the site. */
export const SITE_USER_REASONS: readonly SiteAIReason[] = ['not-account-user', 'client-user'];

/** Whether AI controls show. Used-up credits don't hide them. */
export function aiAvailability({ policy, enabled, account }: AIGateState): AIAvailability {
  const no = (reason: Unavailable): AIAvailability => ({ available: false, reason });
  if (policy === 'off') return no('policy');
  if (enabled === false) return no('switched-off');
  if (account?.forbidden) return no('not-on-plan');
  if (account?.siteOff) {
    const reason = account.siteOffReason;
    return no(reason && SITE_USER_REASONS.includes(reason) ? 'site-user-type' : 'site-off');
  }
  if (account?.siteChecking) return no('checking');
  return { available: true, reason: null };
}

/** When the credits come back, while that lies ahead. */
export function creditsBlockedUntil(
  account: AIAccountState | null | undefined,
  now: number,
): string | null {
  if (!account?.creditsExhausted || !account.resetAt) return null;
  return Date.parse(account.resetAt) > now ? account.resetAt : null;
}

/** Why a request may not leave; null when it may. A site check that still runs holds none back. */
export function gateError(state: AIGateState, now: number): AIError | null {
  const { reason } = aiAvailability(state);
  if (reason === 'policy' || reason === 'switched-off') return new AIError('disabled');
  if (reason !== null && reason !== 'checking') return new AIError(reason);
  const resetAt = creditsBlockedUntil(state.account, now);
  return resetAt ? new AIError('no-credits', { resetAt }) : null;
}
