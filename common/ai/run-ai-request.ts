import { gateError, type AIGateState } from './availability';
import { AIError, toAIError } from './errors';
import type { AIErrorRecord, AIOutcome } from './records';
import { readLimitStatus, readWriteWithAIStream, type LimitStatus } from './replies';
import type { AIRequestBody } from './request-bodies';

export const WRITE_WITH_AI_PATH = '/ai-assistant/api/v1/write-with-ai';
export const LIMIT_STATUS_PATH = '/ai-assistant/api/v1/usage/limit-status.json';
export const DEFAULT_AI_TIMEOUT_MS = 60_000;

/** What one account's requests ask before they leave, and tell afterwards. */
export interface AIGate {
  state(): Promise<AIGateState>;
  /** True for the one request that must look whether the usage limit is reached. */
  claimLimitCheck(): Promise<boolean>;
  report(outcome: AIOutcome): Promise<unknown>;
}

/** Failures carry the HTTP status as `status`, or `timedOut`. */
export interface AITransport {
  post(
    path: string,
    body: AIRequestBody,
    options: { timeoutMs: number },
  ): Promise<{ text: string }>;
  get(path: string): Promise<{ response: unknown }>;
}

interface RunOptions {
  transport: AITransport;
  gate: AIGate;
  signal?: AbortSignal;
  timeoutMs?: number;
  /** An answer without any text says that there is nothing, instead of failing. */
  mayBeEmpty?: boolean;
  now?: () => number;
}

/** The one road of every AI request. Answers the trimmed text, or throws an `AIError`. */
export async function runAIRequest(body: AIRequestBody, options: RunOptions): Promise<string> {
  const { transport, gate, signal, timeoutMs = DEFAULT_AI_TIMEOUT_MS, now = Date.now } = options;
  if (signal?.aborted) throw new AIError('aborted');
  const state = await gate.state().catch((cause: unknown) => {
    throw new AIError('disabled', { cause });
  });
  const refusal = gateError(state, now());
  if (refusal) throw refusal;

  // A report that fails costs the others a hint; this request goes on.
  const report = (outcome: AIOutcome): Promise<unknown> =>
    gate.report(outcome).catch(() => undefined);

  if (await gate.claimLimitCheck().catch(() => false)) {
    const limit = await readLimit(transport, signal);
    if (limit?.exceeded) {
      const { resetAt } = limit;
      await report({ type: 'credits-exhausted', resetAt });
      throw new AIError('no-credits', { resetAt });
    }
  }

  const answer = await write(body, { transport, signal, timeoutMs }).catch(
    async (failure: unknown) => {
      const error = toAIError(failure);
      const outcome = outcomeOf(error);
      if (outcome) await report(outcome);
      throw error;
    },
  );
  if (!answer && !options.mayBeEmpty) throw new AIError('failed');
  if (state.account?.creditsExhausted) await report({ type: 'succeeded' });
  return answer;
}

/** The limit is advice: a call that fails holds nothing back. */
async function readLimit(
  transport: AITransport,
  signal: AbortSignal | undefined,
): Promise<LimitStatus | null> {
  try {
    const { response } = await unlessAborted(transport.get(LIMIT_STATUS_PATH), signal);
    return readLimitStatus(response);
  } catch {
    if (signal?.aborted) throw new AIError('aborted');
    return null;
  }
}

async function write(
  body: AIRequestBody,
  {
    transport,
    signal,
    timeoutMs,
  }: Required<Pick<RunOptions, 'transport' | 'timeoutMs'>> & Pick<RunOptions, 'signal'>,
): Promise<string> {
  if (signal?.aborted) throw new AIError('aborted');
  const sent = transport.post(WRITE_WITH_AI_PATH, body, { timeoutMs });
  const { text } = await unlessAborted(sent, signal);
  return readWriteWithAIStream(text).trim();
}

function outcomeOf({ code }: AIErrorRecord): AIOutcome | null {
  if (code === 'not-on-plan') return { type: 'forbidden' };
  if (code === 'no-credits') return { type: 'credits-exhausted', resetAt: null };
  return null;
}

/** Fails at once when the caller gives up; the call itself is left to finish. */
async function unlessAborted<Result>(
  call: Promise<Result>,
  signal: AbortSignal | undefined,
): Promise<Result> {
  if (!signal) return call;
  let giveUp = (): void => {};
  const aborted = new Promise<never>((_resolve, reject) => {
    giveUp = () => reject(new AIError('aborted'));
    if (signal.aborted) giveUp();
    else signal.addEventListener('abort', giveUp, { once: true });
  });
  try {
    return await Promise.race([call, aborted]);
  } finally {
    signal.removeEventListener('abort', giveUp);
  }
}
