import type { AIReport, AIState } from '../ai/records';
import { endingEvent, request, typed } from './operation';

/** Whether AI can be used, by account. */
export const ai = {
  aiGetState: request('ai-get-state', typed<() => AIState>()),
  /** True when the check changed the account's state. */
  aiCheckSite: request('ai-check-site', typed<(accountUuid: string) => boolean>()),
  /** True for the first claim of an account since the app started. */
  aiClaimLimitCheck: request('ai-claim-limit-check', typed<(accountUuid: string) => boolean>()),
  aiReport: request('ai-report', typed<(report: AIReport) => boolean>()),
  onAIStateChanged: endingEvent('ai-state-changed', typed<AIState>()),
};
