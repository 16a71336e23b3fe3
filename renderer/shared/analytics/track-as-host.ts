import type { PendoRelayPayload, SurfaceEventName } from '@common/support/records';
import { sanitizeRelayPayload } from '@common/support/relay-payload';
import { logAnalytics } from './log';
import { currentVisitor, identifyVisitor, type VisitorFacts } from './identify-visitor';

const MAX_QUEUED = 20;
const RETRY_MS = 500;
const MOST_RETRIES = 10;

interface SurfaceEventState {
  /** The days and visitors for whom the event was counted. */
  firedKeys: Set<string>;
  metadata: PendoRelayPayload['metadata'];
}

const states = new Map<SurfaceEventName, SurfaceEventState>();
const waiting: PendoRelayPayload[] = [];
let identifying = 0;
let hasIdentified = false;

function stateOf({ eventName, metadata }: Omit<PendoRelayPayload, 'trigger'>): SurfaceEventState {
  const state = states.get(eventName) ?? { firedKeys: new Set(), metadata };
  states.set(eventName, state);
  return state;
}

/** Counts an event at most once a day for each visitor. */
export function track(payload: PendoRelayPayload): void {
  const visitorId = currentVisitor();
  if (!visitorId) return;
  const state = stateOf(payload);
  const today = new Date();
  const day = `${today.getFullYear()}-${today.getMonth() + 1}-${today.getDate()}`;
  const key = `${day}|${visitorId}`;
  if (state.firedKeys.has(key)) return;
  state.firedKeys.add(key);
  send(payload.eventName, { ...state.metadata, trigger: payload.trigger }, visitorId);
}

function send(eventName: string, properties: object, visitorId: string, retries = 0): void {
  const agent = window.pendo;
  try {
    if (agent?.isReady?.()) {
      agent.track?.(eventName, properties);
      logAnalytics('Track event sent', { eventName, visitorId });
      return;
    }
  } catch {
    // The agent is somebody else's script; the next try may find it working.
  }
  if (retries >= MOST_RETRIES) {
    logAnalytics('Dropped a track event — agent never became ready', { eventName });
    return;
  }
  setTimeout(() => send(eventName, properties, visitorId, retries + 1), RETRY_MS);
}

/** An event of another window. It waits until it is known whether this person may be counted. */
export function takeRelayed(value: unknown): void {
  const payload = sanitizeRelayPayload(value);
  if (!payload) {
    logAnalytics('Ignored a relayed payload that is not an allowed event');
    return;
  }
  if (hasIdentified && identifying === 0) return track(payload);
  if (waiting.length >= MAX_QUEUED) waiting.shift();
  waiting.push(payload);
  logAnalytics('Queued a relayed event until identify completes', { eventName: payload.eventName });
}

/** Whether this person is counted. The last of several identifications decides for all that waits. */
export async function identify(facts: VisitorFacts): Promise<boolean> {
  identifying += 1;
  hasIdentified = true;
  const isOn = await identifyVisitor(facts).catch(() => false);
  identifying -= 1;
  if (identifying > 0 || !waiting.length) return isOn;
  const relayed = waiting.splice(0);
  if (isOn) relayed.forEach(track);
  else logAnalytics('Dropped relayed events — identify declined', { count: relayed.length });
  return isOn;
}
