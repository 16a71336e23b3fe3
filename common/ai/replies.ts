import { isRecord } from '../values/is-record';
import { AIError, dateTextOf } from './errors';

const EVENT_MARK = 'data:';

/** The answer's text: the service sends it in pieces, an event a line. */
export function readWriteWithAIStream(body: string | null | undefined): string {
  const events = (body ?? '').split('\n').filter((line) => line.startsWith(EVENT_MARK));
  // Another page came in the answer's place, which says nothing, not even that there is nothing.
  if (!events.length) throw new AIError('failed');
  let answer = '';
  for (const line of events) {
    const payload = line.slice(EVENT_MARK.length).trim();
    if (payload && payload !== '[DONE]') answer += textOfEvent(payload);
  }
  return answer;
}

function textOfEvent(payload: string): string {
  const event = parseEvent(payload);
  switch (event.type) {
    case 'text-delta':
      return typeof event.delta === 'string' ? event.delta : '';
    case 'error':
      throw new AIError('failed');
    case 'data-state':
      if (isRecord(event.data) && event.data.code === 'truncated') throw new AIError('truncated');
      return '';
    default:
      return '';
  }
}

function parseEvent(payload: string): Record<string, unknown> {
  try {
    const event: unknown = JSON.parse(payload);
    return isRecord(event) ? event : {};
  } catch (cause) {
    throw new AIError('failed', { cause });
  }
}

export interface LimitStatus {
  exceeded: boolean;
  resetAt: string | null;
  reason: string | null;
}

export function readLimitStatus(reply: unknown): LimitStatus {
  const { exceeded, reason, resetAt } = isRecord(reply) ? reply : {};
  const given = typeof reason === 'string' && reason !== '' ? reason : null;
  return {
    exceeded: exceeded === true || given !== null,
    resetAt: dateTextOf(resetAt),
    reason: given,
  };
}
