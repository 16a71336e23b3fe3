import { holdsTypedInput, mayLoseTyped, saysYes } from '@main/shared/typed-input';
import { whenAttentive } from '@main/shared/typing-rest';
import { pageScript } from '../page-scripts/page-script';
import type { TabWindowParts } from '../parts';
import type { TabView } from '../state';

/**
 * Whether the app may quit over what somebody typed in the pages of tabs, who is asked about it. `pressedAt`:
 * when the quit began.
 */
export async function mayLeavePages(parts: TabWindowParts, pressedAt: number): Promise<boolean> {
  const tabs = [...parts.liveViews().map(([, tab]) => tab), ...parts.leftPages.all()];
  const holds = await Promise.all(tabs.map(holdsOn));
  const [first, ...others] = tabs.filter((_tab, index) => holds[index]);
  if (!first) return true;
  if (!(await whenAttentive(pressedAt))) return false;
  // Closed meanwhile: the others may still hold on.
  if (first.page.isDestroyed()) return mayLeavePages(parts, pressedAt);
  // Whoever is asked sees what about.
  const tabId = parts.registry.tabIdForContents(first.page);
  if (tabId) parts.sendToRenderer('tab-activate-requested', { tabId });
  const pages = others.length ? `${others.length + 1} pages` : `"${first.page.getTitle()}"`;
  return mayLoseTyped(pages, parts.window);
}

/** The app's own page also holds on while time is on its way to the service, for which a quit waits. */
const holdsOn = ({ type, page }: TabView): Promise<boolean> =>
  type === 'time-assistant' ? holdsTypedInput(page) : saysYes(page, HOLDS_ON);

/** Asks a page what the browser asks before it leaves one, and stays. */
const HOLDS_ON = pageScript(() => {
  // The browser, too, overlooks pages that nobody has used.
  if (!navigator.userActivation.hasBeenActive) return false;
  const question = document.createEvent('BeforeUnloadEvent');
  question.initEvent('beforeunload', false, true);
  window.dispatchEvent(question);
  return question.defaultPrevented || String(question.returnValue) !== '';
});
