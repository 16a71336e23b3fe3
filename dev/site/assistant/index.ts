import { refused } from '../api/answers';
import { api, type ApiRequest } from '../api/routing';
import type { SiteReply, SiteRoute } from '../routes';
import { answerPrompt } from './prompts';
import { rewrite } from './rewrites';

const PROMPT_LIMIT = 5000;
const TEXT_LIMIT = 50_000;
const PIECE = 24;

interface Ask {
  option?: unknown;
  prompt?: unknown;
  text?: unknown;
}

function readAsk(body: Buffer): Ask {
  try {
    return Object(JSON.parse(body.toString('utf8'))) as Ask;
  } catch {
    return {};
  }
}

/** When the credits are there again; undefined = they are. */
function pausedUntil({ world, installation }: ApiRequest): string | undefined {
  const until = installation.settings.aiPausedUntil;
  return until && Date.parse(until) > world.now().getTime() ? until : undefined;
}

function write(request: ApiRequest): SiteReply {
  const { installation, body } = request;
  if (!installation.settings.aiEnabled) return refused(403, 'AI is not part of this plan');
  if (pausedUntil(request)) return refused(402, 'The AI credits are used up');
  const { option, prompt, text } = readAsk(body);
  const isPrompt = option === 'write-with-ai';
  const given = isPrompt ? prompt : text;
  if (typeof given !== 'string' || !given.trim()) return refused(400, 'There is no text');
  if (given.length > (isPrompt ? PROMPT_LIMIT : TEXT_LIMIT)) return refused(400, 'Text too long');
  const answer = isPrompt ? answerPrompt(given) : rewrite(String(option), given);
  if (answer === undefined) return refused(400, 'Unknown option');
  return { headers: { 'Content-Type': 'text/event-stream' }, body: eventLines(answer) };
}

/** The answer in small pieces, as a model writes it. */
function eventLines(answer: string): string {
  const pieces = answer.match(new RegExp(`[^]{1,${PIECE}}`, 'gu')) ?? [];
  const events = [
    { type: 'start' },
    ...pieces.map((delta) => ({ type: 'text-delta', delta })),
    { type: 'finish' },
  ];
  return [...events.map((event) => `data: ${JSON.stringify(event)}`), 'data: [DONE]', ''].join(
    '\n\n',
  );
}

export const routes: SiteRoute[] = [
  api('POST', '/ai-assistant/api/v1/write-with-ai', write),
  api('GET', '/ai-assistant/api/v1/usage/limit-status.json', (request) => {
    const resetAt = pausedUntil(request);
    const exceeded = resetAt !== undefined;
    return { body: { exceeded, reason: exceeded ? 'credits' : '', resetAt: resetAt ?? null } };
  }),
];
