import { showAppPrompt } from '@main/shared/prompt';
import { withinTime } from '@main/shared/time-limit';
import { pageScript } from '../page-scripts/page-script';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

const QUIT = 0;
/** A page that hangs has no say. */
const ANSWER_LIMIT_MS = 1000;

/**
 * Whether the app may quit over what somebody typed in the pages of sites, who is asked about it. For
 * the app's own pages a quit waits.
 */
export async function mayLeavePages(parts: TabWindowParts): Promise<boolean> {
  const tabs = [...parts.liveViews().map(([, tab]) => tab), ...parts.leftPages.all()];
  const holds = await Promise.all(tabs.map(holdsOn));
  const [first, ...others] = tabs.filter((_tab, index) => holds[index]);
  if (!first) return true;
  // Whoever is asked sees what about.
  const tabId = parts.registry.tabIdForContents(first.page);
  if (tabId) parts.sendToRenderer('tab-activate-requested', { tabId });
  const pages = others.length ? `${others.length + 1} pages` : `"${first.page.getTitle()}"`;
  const answer = await showAppPrompt({
    icon: 'question',
    title: 'Quit without saving?',
    body: `What you typed on ${pages} may not be saved.`,
    buttons: [
      { label: 'Quit', kind: 'danger' },
      { label: 'Cancel', kind: 'secondary' },
    ],
    defaultId: 1,
    cancelId: 1,
    urgent: true,
    parent: parts.window,
  });
  return answer === QUIT;
}

async function holdsOn({ type, page }: TabView): Promise<boolean> {
  if (type === 'time-assistant' || page.isDestroyed() || page.isCrashed()) return false;
  let answer = false;
  const asked = page.mainFrame.executeJavaScript(HOLDS_ON).then((holds) => {
    answer = holds === true;
  });
  await withinTime(asked, ANSWER_LIMIT_MS);
  return answer;
}

/** Asks a page what the browser asks before it leaves one, and stays. */
const HOLDS_ON = pageScript(() => {
  // The browser, too, overlooks pages that nobody has used.
  if (!navigator.userActivation.hasBeenActive) return false;
  const question = document.createEvent('BeforeUnloadEvent');
  question.initEvent('beforeunload', false, true);
  window.dispatchEvent(question);
  return question.defaultPrevented || String(question.returnValue) !== '';
});
