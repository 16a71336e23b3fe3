import { showAppPrompt } from '@main/shared/prompt';
import { withinTime } from '@main/shared/time-limit';
import { whenTypingRests } from '@main/shared/typing-rest';
import { pageScript } from '../page-scripts/page-script';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/**
 * A page may hold on while it has input that isn't saved. The platform wants an answer at once, and
 * its own question would stop the whole app until then. So the page stays at first, and the step is
 * taken again when the person chose to leave.
 */
export interface UnsavedInput {
  watch(tab: TabView): void;
  /** Takes a step that somebody asked for and that ends the tab's page. */
  leave(tab: TabView, step: () => void): void;
  /**
   * Whether the tab may be closed: its page has ended without a word, or somebody who was asked wants
   * to leave it. A page that doesn't answer has no say.
   */
  mayClose(tab: TabView): Promise<boolean>;
  /** Whether the page ends without a question. One that holds on stays as it is. */
  endsUnasked(tab: TabView): Promise<boolean>;
  /** That question is still open. */
  isClosing(tab: TabView): boolean;
}

/** A tab that closes, until its page has ended or somebody has answered. */
interface Closing {
  settle(closes: boolean): void;
  /** Whoever closes the tab decides about a page that holds on. */
  asks: boolean;
  /** Ends the wait for a page that says nothing. */
  limit: NodeJS.Timeout;
}

/** What ends the page. */
interface Step {
  /** False when a script of the page took it by itself, whatever the person does there. */
  isAsked: boolean;
  take(): void;
}

const LEAVE = 0;
/** For a page that is too busy to answer. */
const ANSWER_LIMIT_MS = 1000;
/** When nobody waits for its end, or it has only just held on. */
const LONG_ANSWER_LIMIT_MS = 10_000;

export function createUnsavedInput(parts: TabWindowParts): UnsavedInput {
  const steps = new WeakMap<TabView, () => void>();
  const closings = new WeakMap<TabView, Closing>();

  /** Undefined when nobody asked: a page that the app reloads by itself just stays. */
  async function heldStep(tab: TabView): Promise<Step | undefined> {
    const step = steps.get(tab);
    steps.delete(tab);
    const run = (code: string): Promise<unknown> => tab.page.mainFrame.executeJavaScript(code);
    let isAsked: unknown;
    const reading = run('window.__lvOwnStep?.isAsked').then((answer) => (isAsked = answer));
    // What the app was asked for is known without the page.
    await withinTime(reading, step ? ANSWER_LIMIT_MS : LONG_ANSWER_LIMIT_MS);
    if (typeof isAsked !== 'boolean') return step && { isAsked: true, take: step };
    return { isAsked, take: () => void run('window.__lvOwnStep.take()').catch(() => undefined) };
  }

  /** The browser itself ends a page that is busy for half a second when it asks, so that waits until it is free. */
  async function askToEnd({ page }: TabView, busyLimitMs: number): Promise<void> {
    if (!page.isCrashed() && page.mainFrame.url) {
      await withinTime(page.mainFrame.executeJavaScript('0'), busyLimitMs).catch(() => undefined);
    }
    if (!page.isDestroyed()) page.close({ waitForBeforeUnload: true });
  }

  /** Answers whether the page has ended, or somebody wants it to. */
  function close(tab: TabView, asks: boolean): Promise<boolean> {
    if (closings.has(tab)) return Promise.resolve(false);
    const busyLimitMs = asks ? ANSWER_LIMIT_MS : LONG_ANSWER_LIMIT_MS;
    return new Promise((resolve) => {
      const settle = (closes: boolean): void => {
        clearTimeout(limit);
        closings.delete(tab);
        resolve(closes);
      };
      const limit = setTimeout(settle, busyLimitMs + ANSWER_LIMIT_MS, true);
      closings.set(tab, { settle, asks, limit });
      void askToEnd(tab, busyLimitMs);
    });
  }

  async function wantsToLeave(dismissWhen: Promise<void>): Promise<boolean> {
    const answer = await showAppPrompt({
      icon: 'question',
      title: 'Leave this page?',
      body: 'What you typed may not be saved.',
      buttons: [
        { label: 'Leave', kind: 'primary' },
        { label: 'Stay', kind: 'secondary' },
      ],
      defaultId: 1,
      cancelId: 1,
      parent: parts.window,
      dismissWhen,
    });
    return answer === LEAVE;
  }

  return {
    watch(tab) {
      const { page } = tab;
      const isGone = new Promise<void>((resolve) => void page.once('destroyed', resolve));
      void isGone.then(() => closings.get(tab)?.settle(true));
      let isAsking = false;
      let isLeaving = false;

      /** Answers whether it is to ask later: a page that goes by itself waits until nobody types. */
      async function ask(nobodyTypes: boolean): Promise<boolean> {
        const closing = closings.get(tab);
        if (closing) {
          clearTimeout(closing.limit);
          if (!closing.asks) {
            closing.settle(false);
            return false;
          }
          // Whoever is asked sees what about.
          const tabId = parts.registry.tabIdForContents(page);
          if (tabId) parts.sendToRenderer('tab-activate-requested', { tabId });
          closing.settle(await wantsToLeave(isGone));
          return false;
        }
        const step = await heldStep(tab);
        if (!step || parts.activeView !== tab) return false;
        if (!step.isAsked && !nobodyTypes) return true;
        if (await wantsToLeave(isGone)) {
          isLeaving = true;
          step.take();
        }
        return false;
      }

      async function beginToAsk(nobodyTypes = false): Promise<void> {
        isAsking = true;
        const asksLater = await ask(nobodyTypes).catch(() => false);
        isAsking = false;
        // Until then the person may have closed the tab, or gone elsewhere with it.
        if (asksLater && (await whenTypingRests()) && !isAsking) await beginToAsk(true);
      }

      page.on('dom-ready', () => {
        steps.delete(tab);
        isLeaving = false;
        // The frame runs it at once; the page as a whole, or a world apart, only when it has loaded.
        page.mainFrame.executeJavaScript(STEP_NOTE).catch(() => undefined);
      });
      // The step stayed within the page, and isn't the reason for the next one.
      page.on('did-navigate-in-page', (_event, _url, isMainFrame) => {
        if (isMainFrame) steps.delete(tab);
      });
      page.on('will-prevent-unload', (event) => {
        if (isLeaving) {
          isLeaving = false;
          // Lets the page go.
          event.preventDefault();
          return;
        }
        if (isAsking) {
          closings.get(tab)?.settle(false);
          return;
        }
        void beginToAsk();
      });
    },

    leave(tab, step) {
      steps.set(tab, step);
      step();
    },

    mayClose: (tab) => close(tab, true),
    endsUnasked: (tab) => close(tab, false),
    isClosing: (tab) => closings.has(tab),
  };
}

/** Runs in a page: only there is known where its own links and forms lead. */
function noteOwnSteps(): void {
  const page: Window & { __lvOwnStep?: Step } = window;
  let latest: Step | undefined;
  navigation.addEventListener('navigate', (event) => {
    const { destination, formData, sourceElement, userInitiated: isAsked } = event;
    const form = formData && sourceElement?.closest('form');
    const button = sourceElement instanceof HTMLElement && sourceElement !== form;
    const take = form
      ? () => form.requestSubmit(button ? sourceElement : null)
      : () => location.assign(destination.url);
    latest = { isAsked, take };
    setTimeout(() => (latest = undefined));
  });
  window.addEventListener('beforeunload', () => (page.__lvOwnStep = latest), true);
}

const STEP_NOTE = pageScript(noteOwnSteps);
