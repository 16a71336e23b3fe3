import { isLaunchpadPageUrl } from '@common/sign-in/addresses';
import { parseAddress } from '@common/sign-in/address';
import { isLumivaneHost } from '@common/sign-in/hosts';
import type { Session, WebContents } from 'electron';

interface RememberMeContext {
  isAccountSession(session: Session): boolean;
  /** Whether the page is connecting a site with an outside service. */
  isInConnect(page: WebContents): boolean;
  /** Lower-case hosts of every account's installation address. */
  installationHosts(): Iterable<string> | Promise<Iterable<string>>;
}

/**
 * Runs in a sign-in page. Ticks its "remember me" box whenever the page shows a new one, and once
 * more on submit, before the form's own handlers read it.
 */
const PAGE_SCRIPT = `(() => {
  if (window.__lumivaneDesktopRememberMe) return;
  window.__lumivaneDesktopRememberMe = true;

  const findBox = () => {
    const box = document.getElementById('rememberMe');
    return box instanceof HTMLInputElement && box.type === 'checkbox' && box.form ? box : null;
  };
  const tick = (box) => {
    box.checked = true;
    for (const type of ['input', 'change']) box.dispatchEvent(new Event(type, { bubbles: true }));
  };

  let lastSeen = null;
  const tickNewBox = () => {
    const box = findBox();
    if (!box || box === lastSeen) return;
    lastSeen = box;
    if (!box.checked && !box.disabled) tick(box);
  };
  tickNewBox();
  new MutationObserver(tickNewBox).observe(document, { childList: true, subtree: true });

  document.addEventListener('submit', (event) => {
    const box = findBox();
    if (box && !box.disabled && box.form === event.target) tick(box);
  }, true);
})();`;

/** Lets every sign-in that the page shows in an account's session last. */
export function attach(page: WebContents, context: RememberMeContext): void {
  page.on('dom-ready', () => {
    tickRememberMe(page, context).catch(() => {
      // The page has gone on or away; the person can still tick the box.
    });
  });
}

async function tickRememberMe(page: WebContents, context: RememberMeContext): Promise<void> {
  const address = page.getURL();
  const isStillThere = (): boolean =>
    !page.isDestroyed() && page.getURL() === address && !context.isInConnect(page);

  if (!isLaunchpadPageUrl(address) || !context.isAccountSession(page.session)) return;
  const hosts = await context.installationHosts();
  if (isLumivaneLaunchpadPage(address, hosts) && isStillThere()) {
    await page.executeJavaScript(PAGE_SCRIPT);
  }
}

function isLumivaneLaunchpadPage(address: string, siteHosts: Iterable<string>): boolean {
  const host = parseAddress(address)?.host.toLowerCase() ?? '';
  return isLaunchpadPageUrl(address) && (isLumivaneHost(host) || [...siteHosts].includes(host));
}
