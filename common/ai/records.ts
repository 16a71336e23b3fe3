export type AIErrorCode =
  | 'not-on-plan'
  | 'no-credits'
  | 'rate-limited'
  | 'timeout'
  | 'truncated'
  | 'failed'
  | 'disabled'
  | 'site-off'
  | 'site-user-type'
  | 'too-long'
  | 'aborted';

/** An AI request's failure as plain values. */
export interface AIErrorRecord {
  code: AIErrorCode;
  /** The HTTP status that caused it. */
  status: number | null;
  /** When the credits reset, ISO 8601. */
  resetAt: string | null;
  message: string;
}

export type SiteAIReason =
  | 'account-unread'
  | 'no-ai-settings'
  | 'site-ai-off'
  | 'text-editor-off'
  | 'not-account-user'
  | 'client-user';

/** What the app knows of one account's AI since it started. */
export interface AIAccountState {
  /** The site refused a request: AI isn't on its plan. */
  forbidden: boolean;
  creditsExhausted: boolean;
  resetAt: string | null;
  siteOff: boolean;
  siteOffReason: SiteAIReason | null;
  /** The account's first site check is running. */
  siteChecking: boolean;
}

export interface AIState {
  /** The build's policy. */
  policy: 'on' | 'off';
  /** The user's switch. */
  enabled: boolean;
  /** By account id: the accounts met since the app started. */
  accounts: Record<string, AIAccountState>;
}

export type AIOutcome =
  | { type: 'forbidden' }
  | { type: 'credits-exhausted'; resetAt: string | null }
  | { type: 'succeeded' };

export type AIReport = AIOutcome & { accountUuid: string };
