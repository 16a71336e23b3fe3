import type {
  CallbackResponse,
  HeadersReceivedResponse,
  OnBeforeRequestListenerDetails,
  OnCompletedListenerDetails,
  OnErrorOccurredListenerDetails,
  OnHeadersReceivedListenerDetails,
  Session,
  WebRequestFilter,
} from 'electron';
import { addressTest } from './address-pattern';
import { logSession } from './session-log';

/*
 * Electron keeps one listener for each request event and session; the last one set replaces the
 * others, filter included. So everybody who follows a session's requests does it through here.
 */

interface HookTypes {
  onBeforeRequest: { details: OnBeforeRequestListenerDetails; answer: CallbackResponse };
  onHeadersReceived: { details: OnHeadersReceivedListenerDetails; answer: HeadersReceivedResponse };
  onCompleted: { details: OnCompletedListenerDetails; answer: void };
  onErrorOccurred: { details: OnErrorOccurredListenerDetails; answer: void };
}

type RequestEvent = keyof HookTypes;

export interface RequestHook<Event extends RequestEvent> {
  /** Match patterns of addresses, as Electron reads them, and kinds of resource (all when absent). */
  filter: Pick<WebRequestFilter, 'urls' | 'types'>;
  run(details: HookTypes[Event]['details']): HookTypes[Event]['answer'] | void;
}

type Hooks = { [Event in RequestEvent]: AddedHook<Event>[] };

interface AddedHook<Event extends RequestEvent> extends RequestHook<Event> {
  matches(address: string): boolean;
}

const hooksOfSession = new WeakMap<Session, Hooks>();

/**
 * Hooks run in the order in which they were added. A cancelled or redirected request reaches no
 * later hook; response headers pass from one to the next. Answers how to remove the hook.
 */
export function addRequestHook<Event extends RequestEvent>(
  session: Session,
  event: Event,
  hook: RequestHook<Event>,
): () => void {
  const hooks: AddedHook<Event>[] = hooksOf(session)[event];
  const added = { ...hook, matches: addressTest(hook.filter.urls) };
  hooks.push(added);
  listenTo(session, event);
  return () => {
    const place = hooks.indexOf(added);
    if (place < 0) return;
    hooks.splice(place, 1);
    listenTo(session, event);
  };
}

function hooksOf(session: Session): Hooks {
  const known = hooksOfSession.get(session);
  if (known) return known;
  const hooks: Hooks = {
    onBeforeRequest: [],
    onHeadersReceived: [],
    onCompleted: [],
    onErrorOccurred: [],
  };
  hooksOfSession.set(session, hooks);
  return hooks;
}

/** Sets the session's one listener anew, with what all hooks of the event together ask for. */
function listenTo(session: Session, event: RequestEvent): void {
  const { webRequest } = session;
  const hooks = hooksOf(session);
  const filter = combinedFilter(hooks[event]);
  const isFollowed = hooks[event].length > 0;
  switch (event) {
    case 'onBeforeRequest':
      webRequest.onBeforeRequest(
        filter,
        isFollowed
          ? (details, answer) => answer(askBeforeRequest(hooks.onBeforeRequest, details))
          : null,
      );
      break;
    case 'onHeadersReceived':
      webRequest.onHeadersReceived(
        filter,
        isFollowed
          ? (details, answer) => answer(askForHeaders(hooks.onHeadersReceived, details))
          : null,
      );
      break;
    case 'onCompleted':
      webRequest.onCompleted(
        filter,
        isFollowed ? (details) => tell(hooks.onCompleted, details) : null,
      );
      break;
    case 'onErrorOccurred':
      webRequest.onErrorOccurred(
        filter,
        isFollowed ? (details) => tell(hooks.onErrorOccurred, details) : null,
      );
      break;
  }
}

function tell<Event extends 'onCompleted' | 'onErrorOccurred'>(
  hooks: readonly AddedHook<Event>[],
  details: HookTypes[Event]['details'],
): void {
  for (const hook of fitting(hooks, details)) runHook(hook, details);
}

function combinedFilter(hooks: readonly AddedHook<RequestEvent>[]): WebRequestFilter {
  const urls = [...new Set(hooks.flatMap(({ filter }) => filter.urls))];
  if (hooks.some(({ filter }) => !filter.types)) return { urls };
  return { urls, types: [...new Set(hooks.flatMap(({ filter }) => filter.types ?? []))] };
}

function askBeforeRequest(
  hooks: readonly AddedHook<'onBeforeRequest'>[],
  details: OnBeforeRequestListenerDetails,
): CallbackResponse {
  for (const hook of fitting(hooks, details)) {
    const answer = runHook(hook, details);
    if (answer?.cancel || answer?.redirectURL) return answer;
  }
  return {};
}

function askForHeaders(
  hooks: readonly AddedHook<'onHeadersReceived'>[],
  details: OnHeadersReceivedListenerDetails,
): HeadersReceivedResponse {
  let { responseHeaders } = details;
  let combined: HeadersReceivedResponse = {};
  for (const hook of fitting(hooks, details)) {
    const answer = runHook(hook, { ...details, responseHeaders });
    if (answer?.cancel) return answer;
    if (!answer) continue;
    combined = { ...combined, ...answer };
    if (answer.responseHeaders) responseHeaders = asLists(answer.responseHeaders);
  }
  return combined;
}

function asLists(headers: Record<string, string | string[]>): Record<string, string[]> {
  return Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, [value].flat()]));
}

/** The combined filter lets through what any hook asks for; each gets only its own. */
function fitting<Event extends RequestEvent>(
  hooks: readonly AddedHook<Event>[],
  { url, resourceType }: HookTypes[Event]['details'],
): AddedHook<Event>[] {
  return hooks.filter(({ filter: { types }, matches }) => {
    const fits = !types || (types as readonly string[]).includes(resourceType);
    return fits && matches(url);
  });
}

/** A request waits for our answer, so a hook that fails lets it go on. */
function runHook<Event extends RequestEvent>(
  hook: AddedHook<Event>,
  details: HookTypes[Event]['details'],
): HookTypes[Event]['answer'] | void {
  try {
    return hook.run(details);
  } catch (error) {
    logSession('ERROR', 'A request hook failed', error);
  }
}
