import { showAppPrompt } from '@main/shared/prompt';
import { APART_FROM_PAGE, pageScript } from '../page-scripts/page-script';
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
}

const LEAVE = 0;

export function createUnsavedInput(parts: TabWindowParts): UnsavedInput {
  const steps = new WeakMap<TabView, () => void>();

  /** Undefined when nobody asked: a page that the app reloads by itself just stays. */
  async function heldStep(tab: TabView): Promise<(() => void) | undefined> {
    const step = steps.get(tab);
    steps.delete(tab);
    const run = (code: string): Promise<unknown> =>
      tab.page.executeJavaScriptInIsolatedWorld(APART_FROM_PAGE, [{ code }]);
    const isOwn = await run('Boolean(window.__lvTakeStep)');
    return isOwn === true ? () => void run('window.__lvTakeStep()').catch(() => undefined) : step;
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
      let isAsking = false;
      let isLeaving = false;

      async function ask(): Promise<void> {
        const step = await heldStep(tab);
        if (!step || parts.activeView !== tab || !(await wantsToLeave(isGone))) return;
        isLeaving = true;
        step();
      }

      page.on('dom-ready', () => {
        steps.delete(tab);
        isLeaving = false;
        page
          .executeJavaScriptInIsolatedWorld(APART_FROM_PAGE, [{ code: STEP_NOTE }])
          .catch(() => undefined);
      });
      page.on('will-prevent-unload', (event) => {
        if (isLeaving) {
          isLeaving = false;
          // Lets the page go.
          event.preventDefault();
          return;
        }
        if (isAsking) return;
        isAsking = true;
        ask()
          .catch(() => undefined)
          .finally(() => (isAsking = false));
      });
    },

    leave(tab, step) {
      steps.set(tab, step);
      step();
    },
  };
}

/** Runs in a page, apart from its scripts: only there is known where its own links and forms lead. */
function noteOwnSteps(): void {
  const page: Window & { __lvTakeStep?: () => void } = window;
  let latest: (() => void) | undefined;
  navigation.addEventListener('navigate', ({ destination, formData, sourceElement }) => {
    const form = formData && sourceElement?.closest('form');
    const button = sourceElement instanceof HTMLElement && sourceElement !== form;
    latest = form
      ? () => form.requestSubmit(button ? sourceElement : null)
      : () => location.assign(destination.url);
    setTimeout(() => (latest = undefined));
  });
  window.addEventListener('beforeunload', () => (page.__lvTakeStep = latest), true);
}

const STEP_NOTE = pageScript(noteOwnSteps);
