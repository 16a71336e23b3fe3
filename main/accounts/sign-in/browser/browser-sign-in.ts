import { APP_PROMPT_DISMISSED, type ShowAppPromptOptions } from '@main/shared/prompt';
import { whenTypingRests } from '@main/shared/typing-rest';
import { buildAuthorizeUrl } from './addresses';
import { parseBrowserSignInCallback } from './callback';
import { completeSignIn, shortText, type ExchangeDependencies } from './complete-sign-in';
import type { BrowserSignInConfig } from './config';
import { browserErrorDetail, failureMessage, type FailureCode } from './failures';
import { PendingSignIns, type ExpectedAnswer, type RefusedCallback } from './pending-sign-ins';
import { FAILURE_PROMPT, OTHER_CALLBACK_PROMPT, WAITING_PROMPT } from './prompts';
import type { SchemeClaim } from './scheme-claims';

/** A prompt's answer when it was withdrawn. */
export const DISMISSED = APP_PROMPT_DISMISSED;

interface BrowserSignInDependencies extends ExchangeDependencies {
  getConfig(): BrowserSignInConfig;
  openExternal(url: string): Promise<void>;
  claimScheme(): Promise<SchemeClaim>;
  prompt(options: ShowAppPromptOptions): Promise<number>;
  openInAppSignIn(): void;
  focusApp(): void;
}

type FailureOptions = Pick<ShowAppPromptOptions, 'detail' | 'unasked' | 'mayTakeFront'>;

/** Anybody can write the links that end a sign-in, and they come when the person may be elsewhere. */
const FROM_BROWSER = { unasked: true, mayTakeFront: true };

type StartResult =
  | { started: true }
  | {
      started: false;
      reason:
        'completing' | 'already-pending' | 'unavailable' | 'scheme-unavailable' | 'browser-failed';
    };

/** The sign-in that the browser works on now. */
interface Attempt {
  id: number;
  config: BrowserSignInConfig;
  authorizeUrl: string;
  releaseScheme(): void;
  timer?: NodeJS.Timeout;
  dismissPrompt(): void;
}

export type BrowserSignIn = ReturnType<typeof createBrowserSignIn>;

const notStarted = (reason: (StartResult & { started: false })['reason']): StartResult => ({
  started: false,
  reason,
});

/** Signs in with the user's own browser, which hands the result back through a link. */
export function createBrowserSignIn(deps: BrowserSignInDependencies) {
  const { log } = deps;
  const signIns = new PendingSignIns();
  let attempt: Attempt | null = null;
  let isStarting = false;
  let isCompleting = false;
  let withdrawFailure = (): void => {};

  const isPending = ({ id }: Attempt): boolean => signIns.current?.id === id;

  function endAttempt(): void {
    if (!attempt) return;
    const { timer, dismissPrompt, releaseScheme } = attempt;
    attempt = null;
    clearTimeout(timer);
    dismissPrompt();
    releaseScheme();
  }

  function cancel({ handedOff = false } = {}): boolean {
    const wasPending = signIns.current !== null;
    signIns.finish(handedOff ? 'handed-off' : 'cancelled');
    endAttempt();
    if (wasPending) {
      const how = handedOff ? 'handed to the in-app sign-in' : 'cancelled';
      log('INFO', `Browser sign-in ${how}`);
    }
    return wasPending;
  }

  /** Answers `DISMISSED` when the sign-in ended before the user chose. */
  async function askFor(current: Attempt, options: ShowAppPromptOptions): Promise<number> {
    const dismissWhen = new Promise<void>((resolve) => {
      current.dismissPrompt = resolve;
    });
    const answer = await deps.prompt({ ...options, dismissWhen });
    return isPending(current) ? answer : DISMISSED;
  }

  async function askWhileWaiting(current: Attempt): Promise<void> {
    while (isPending(current)) {
      switch (await askFor(current, WAITING_PROMPT)) {
        case DISMISSED:
          return;
        case 0:
          await start();
          break;
        case 1:
          cancel({ handedOff: true });
          deps.openInAppSignIn();
          break;
        default:
          cancel();
      }
    }
  }

  async function askAboutOtherCallback(current: Attempt): Promise<void> {
    current.dismissPrompt();
    const answer = await askFor(current, { ...OTHER_CALLBACK_PROMPT, ...FROM_BROWSER });
    if (answer === 0) await askWhileWaiting(current);
    else if (answer !== DISMISSED) cancel();
  }

  async function askAfterFailure(
    code: FailureCode,
    options: Partial<ShowAppPromptOptions>,
  ): Promise<void> {
    const answer = await deps.prompt({ ...FAILURE_PROMPT, ...failureMessage(code), ...options });
    if (answer === 0) await start();
    else if (answer === 1) deps.openInAppSignIn();
  }

  /** Prompts stay open as long as the user likes; nothing waits for them. */
  function inBackground(prompt: Promise<void>): void {
    prompt.catch((error: unknown) => {
      log('ERROR', 'Browser sign-in could not ask the user', { error: shortText(error) });
    });
  }

  /** In the place of the last one: a browser can send the same link again and again. */
  function showFailure(code: FailureCode, options: FailureOptions = {}): void {
    withdrawFailure();
    const dismissWhen = new Promise<void>((resolve) => (withdrawFailure = resolve));
    inBackground(askAfterFailure(code, { ...options, dismissWhen }));
  }

  /** False when there is no browser to open; that ends the sign-in. */
  async function openBrowser(current: Attempt): Promise<boolean> {
    try {
      await deps.openExternal(current.authorizeUrl);
      return true;
    } catch {
      log('WARN', 'Browser sign-in could not open the browser');
      if (isPending(current)) {
        signIns.finish('cancelled');
        endAttempt();
        showFailure('browser-failed');
      }
      return false;
    }
  }

  function armExpiry(current: Attempt): void {
    const timeLeft = (signIns.current?.expiresAt ?? 0) - Date.now();
    current.timer = setTimeout(expire, Math.max(timeLeft, 1), current);
    current.timer.unref();
  }

  function expire(current: Attempt): void {
    signIns.expireWhenDue();
    if (isPending(current)) {
      // The timer came early.
      armExpiry(current);
      return;
    }
    endAttempt();
    log('INFO', 'Browser sign-in timed out');
    showFailure('expired', { unasked: true });
  }

  async function claimScheme(config: BrowserSignInConfig): Promise<SchemeClaim> {
    if (!config.claimScheme) return { ok: true, release() {} };
    isStarting = true;
    try {
      return await deps.claimScheme();
    } catch {
      return { ok: false };
    } finally {
      isStarting = false;
    }
  }

  async function start(): Promise<StartResult> {
    if (isCompleting) {
      deps.focusApp();
      return notStarted('completing');
    }
    if (isStarting) return notStarted('already-pending');
    // The computer may have slept over the end, and the timer with it.
    signIns.expireWhenDue();
    if (attempt && isPending(attempt)) {
      await openBrowser(attempt);
      return notStarted('already-pending');
    }
    endAttempt();
    withdrawFailure();

    const config = deps.getConfig();
    if (!config.available) {
      const because = config.unavailableBecause;
      log('WARN', 'Browser sign-in is not available', { because });
      return notStarted('unavailable');
    }
    const claim = await claimScheme(config);
    if (!claim.ok) {
      log('WARN', 'Browser sign-in could not claim lumivane:// links');
      showFailure('scheme-unavailable');
      return notStarted('scheme-unavailable');
    }

    const { id, state, codeChallenge } = signIns.start(config.ttlMs);
    const { launchpadOrigin, clientId } = config;
    const current: Attempt = {
      id,
      config,
      authorizeUrl: buildAuthorizeUrl({ launchpadOrigin, clientId, state, codeChallenge }),
      releaseScheme: claim.release,
      dismissPrompt() {},
    };
    attempt = current;
    armExpiry(current);
    log('INFO', 'Browser sign-in started', { ttlSeconds: Math.round(config.ttlMs / 1000) });

    if (!(await openBrowser(current))) return notStarted('browser-failed');
    inBackground(askWhileWaiting(current));
    return { started: true };
  }

  async function complete(
    config: BrowserSignInConfig,
    { code, codeVerifier }: ExpectedAnswer & { outcome: 'accepted' },
  ): Promise<'signed-in' | 'declined' | FailureCode> {
    isCompleting = true;
    try {
      const prompt: typeof deps.prompt = (question) =>
        deps.prompt({ ...question, ...FROM_BROWSER });
      return await completeSignIn({ ...deps, prompt }, { config, code, codeVerifier });
    } catch (error) {
      log('ERROR', 'Browser sign-in failed unexpectedly', { error: shortText(error) });
      return 'unexpected';
    } finally {
      isCompleting = false;
    }
  }

  async function handleCallback(address: string): Promise<string> {
    const callback = parseBrowserSignInCallback(address);
    const acceptance = signIns.accept(callback);
    log('INFO', 'Browser sign-in callback received', {
      outcome: acceptance.outcome,
      invalidBecause: callback.kind === 'invalid' ? callback.reason : undefined,
      error: callback.kind === 'error' ? callback.error : undefined,
    });

    return 'stillPending' in acceptance ? refuse(acceptance) : finish(acceptance);
  }

  /** The callback that was waited for. */
  async function finish(answer: ExpectedAnswer): Promise<string> {
    const config = attempt?.config ?? deps.getConfig();
    endAttempt();
    // The browser may have taken its time, and they type in the app again.
    void whenTypingRests({ mayTakeFront: true }).then((comes) => comes && deps.focusApp());
    if (answer.outcome === 'accepted') {
      const result = await complete(config, answer);
      if (result !== 'signed-in' && result !== 'declined') showFailure(result, FROM_BROWSER);
      return result;
    }
    if (answer.error === 'access_denied') {
      showFailure('consent-denied', FROM_BROWSER);
      return 'consent-denied';
    }
    const detail = browserErrorDetail(answer.description);
    showFailure('browser-error', { ...FROM_BROWSER, detail });
    return 'browser-error';
  }

  /** A callback of an earlier sign-in, or of somebody else's. */
  function refuse({ outcome, stillPending }: RefusedCallback): string {
    if (outcome === 'handed-off' || (outcome === 'replayed' && isCompleting)) return outcome;
    if (stillPending && attempt) {
      inBackground(askAboutOtherCallback(attempt));
    } else if (outcome === 'stale' || outcome === 'invalid') {
      log('INFO', 'Browser sign-in: ignored a callback this app did not start');
      if (attempt) expire(attempt);
    } else {
      endAttempt();
      showFailure(outcome, FROM_BROWSER);
    }
    return outcome;
  }

  return {
    isAvailable: (): boolean => deps.getConfig().available,
    start,
    cancel,
    handleCallback,
  };
}
