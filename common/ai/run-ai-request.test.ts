import { expect, it, vi } from 'vitest';
import type { AIGateState } from './availability';
import type { AIAccountState, AIOutcome } from './records';
import { askBody, rewriteBody } from './request-bodies';
import { runAIRequest } from './run-ai-request';

const account = (more: Partial<AIAccountState> = {}): AIAccountState => ({
  forbidden: false,
  creditsExhausted: false,
  resetAt: null,
  siteOff: false,
  siteOffReason: null,
  siteChecking: false,
  ...more,
});

const event = (value: unknown) => `data: ${JSON.stringify(value)}\n`;
const delta = (text: string) => event({ type: 'text-delta', delta: text });

interface Scene {
  state?: AIGateState;
  claims?: boolean;
  limit?: unknown;
  reply?: string | object;
  signal?: AbortSignal;
  mayBeEmpty?: boolean;
}

async function ask({ state = {}, claims = false, limit = {}, reply = '', ...options }: Scene) {
  const reports: AIOutcome[] = [];
  const post = vi.fn(() =>
    typeof reply === 'string' ? Promise.resolve({ text: reply }) : Promise.reject(reply as Error),
  );
  const get = vi.fn(() =>
    limit instanceof Error ? Promise.reject(limit) : Promise.resolve({ response: limit }),
  );
  const outcome = await runAIRequest(askBody('Hello'), {
    transport: { post, get },
    gate: {
      state: () => Promise.resolve(state),
      claimLimitCheck: () => Promise.resolve(claims),
      report: (event) => Promise.resolve(reports.push(event)),
    },
    ...options,
  }).catch((error: unknown) => (error as { code: string }).code);
  return { outcome, reports, sent: post.mock.calls.length };
}

it.each<[string, Scene, string]>([
  ['pieces', { reply: `: note\n${delta(' Two')}data: [DONE]\n${delta(' words ')}` }, 'Two words'],
  ['text, then an error', { reply: delta('Half') + event({ type: 'error' }) }, 'failed'],
  ['text, then an unreadable event', { reply: `${delta('Half')}data: {oops` }, 'failed'],
  [
    'a text that was cut off',
    { reply: delta('Half') + event({ type: 'data-state', data: { code: 'truncated' } }) },
    'truncated',
  ],
  ['no text', { reply: delta('  ') }, 'failed'],
  ['no text where that is an answer', { reply: 'data: [DONE]', mayBeEmpty: true }, ''],
  ['a page that is no answer', { reply: '<html>', mayBeEmpty: true }, 'failed'],
  ['no answer in time', { reply: { timedOut: true } }, 'timeout'],
  ['a broken service', { reply: { status: 500 } }, 'failed'],
])('reads %s', async (_what, scene, outcome) => {
  expect(await ask(scene)).toMatchObject({ outcome, reports: [] });
});

it.each<[string, AIGateState, string]>([
  ['the switch is off', { enabled: false }, 'disabled'],
  ['the plan has no AI', { account: account({ forbidden: true }) }, 'not-on-plan'],
  [
    'the site refuses the user',
    { account: account({ siteOff: true, siteOffReason: 'client-user' }) },
    'site-user-type',
  ],
  [
    'the credits come back later',
    { account: account({ creditsExhausted: true, resetAt: '2999-01-01T00:00:00Z' }) },
    'no-credits',
  ],
])('sends nothing when %s', async (_when, state, outcome) => {
  expect(await ask({ state })).toEqual({ outcome, reports: [], sent: 0 });
});

it('tells what it learned of the plan and the credits', async () => {
  const resetAt = '2027-02-01T00:00:00Z';
  const learned = await Promise.all([
    ask({ reply: { status: 403 } }),
    ask({ reply: { response: { status: 402 } } }),
    ask({ claims: true, limit: { exceeded: false, reason: 'monthly', resetAt } }),
    ask({ state: { account: account({ creditsExhausted: true }) }, reply: delta('Yes') }),
  ]);
  expect(learned).toEqual([
    { outcome: 'not-on-plan', reports: [{ type: 'forbidden' }], sent: 1 },
    { outcome: 'no-credits', reports: [{ type: 'credits-exhausted', resetAt: null }], sent: 1 },
    { outcome: 'no-credits', reports: [{ type: 'credits-exhausted', resetAt }], sent: 0 },
    { outcome: 'Yes', reports: [{ type: 'succeeded' }], sent: 1 },
  ]);
});

it('goes on when the limit can not be read, and gives up at once when the caller does', async () => {
  const reply = delta('Yes');
  expect(await ask({ claims: true, limit: new Error('offline'), reply })).toMatchObject({
    outcome: 'Yes',
  });
  expect(await ask({ signal: AbortSignal.abort(), reply })).toMatchObject({
    outcome: 'aborted',
    sent: 0,
  });
});

it('cuts a long prompt at a line and refuses a long text', () => {
  const lines = `${'a'.repeat(3000)}\n${'b'.repeat(3000)}`;
  expect(askBody(lines)).toEqual({ option: 'write-with-ai', prompt: 'a'.repeat(3000) });
  expect(() => rewriteBody('simplify', 'a'.repeat(50_001))).toThrow('That’s too much text for AI');
});
