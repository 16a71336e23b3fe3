import { draftsIn, restoreDrafts } from './drafts';

/*
 * Moves between pages without loading them anew: the next page is fetched, its parts take the
 * place of the old ones, and address and title follow.
 */

type Listener = (frame: HTMLElement) => void;

const listeners: Listener[] = [];

/** Calls back for the page that is shown now and for every later one. */
export function onPage(listener: Listener): void {
  listeners.push(listener);
  const frame = document.getElementById('frame');
  if (frame) listener(frame);
}

let latest = 0;
/** Comes true when no pointer is pressed, after the click that follows. */
let released = Promise.resolve();

function followPointer(): void {
  released = new Promise((resolve) => {
    for (const end of ['pointerup', 'pointercancel']) {
      addEventListener(end, () => setTimeout(resolve), { once: true });
    }
  });
}

interface Showing {
  send?: RequestInit;
  form?: HTMLFormElement;
  keepAddress?: boolean;
}

let underWay = 0;
let hasNews = false;

/** Shows what an address or a form answers. Everything but a page of the app loads as usual. */
async function show(address: string, options: Showing = {}): Promise<void> {
  underWay += 1;
  await exchange(address, options).finally(() => (underWay -= 1));
  // What the site has just answered can be older.
  if (hasNews) showNews();
}

async function exchange(address: string, options: Showing): Promise<void> {
  latest += 1;
  const turn = latest;
  const here = new URL(pathOfHere(), location.href).href;
  let response: Response;
  try {
    // Forms lead back to where they were sent from, which an address with "#" wouldn't tell.
    response = await fetch(address, { referrer: here, ...options.send });
  } catch {
    toast('No connection. Please try again.');
    return;
  }
  if (turn !== latest) return;
  const text = await response.text();
  if (!response.ok && response.headers.get('Content-Type')?.includes('json')) {
    toast(refusalText(text));
    return;
  }
  // A button that is replaced under the pointer would never hear of its click.
  await released;
  if (turn !== latest) return;
  const next = new DOMParser().parseFromString(text, 'text/html');
  const frame = next.getElementById('frame');
  const current = document.getElementById('frame');
  if (!frame || !current) {
    location.assign(response.url || address);
    return;
  }
  const isSamePage = response.url === here;
  const scroll = { page: scrollY, side: document.getElementById('side')?.scrollTop ?? 0 };
  if (isSamePage) {
    restoreDrafts(frame, draftsIn(current, options.form));
    keepOpened(frame, current, options.form);
  }
  const wasTyping = isField(document.activeElement);
  const focused = controlsIn(current).indexOf(document.activeElement as HTMLElement);
  current.replaceWith(document.adoptNode(frame));
  if (!options.keepAddress && !isSamePage) history.pushState(null, '', response.url);
  document.title = next.title;
  document.getElementById('side')?.scrollTo(0, scroll.side);
  if (isSamePage) {
    scrollTo(0, scroll.page);
    // The keyboard goes on where it was, or at what has taken that place, which types only for who did.
    const place = controlsIn(frame)[focused];
    if (place && (wasTyping || !isField(place))) place.focus({ preventScroll: true });
  } else scrollTo(0, 0);
  // A page that only shows its news leaves the focus alone.
  const wasUsed = !isSamePage || focused >= 0;
  if (wasUsed && document.activeElement === document.body) {
    document.querySelector('main')?.focus({ preventScroll: true });
  }
  for (const listener of listeners) listener(frame);
  if (options.form?.dataset.done) toast(options.form.dataset.done);
}

/** What somebody has opened stays open, unless its form was sent. */
function keepOpened(frame: HTMLElement, former: HTMLElement, sent?: HTMLFormElement): void {
  const before = [...former.querySelectorAll('details')];
  for (const [place, details] of frame.querySelectorAll('details').entries()) {
    const isOpen = before[place]?.open && !before[place].contains(sent ?? null);
    if (isOpen) details.open = true;
  }
}

/** Shows the page as the site has it now. */
export function refresh(): Promise<void> {
  return show(pathOfHere(), { keepAddress: true });
}

/** The same for what happened elsewhere: nothing, when nobody sees the page or is in the middle of it. */
export function showNews(): void {
  hasNews = underWay > 0;
  const isApp = document.getElementById('frame') !== null;
  if (document.hidden || isField(document.activeElement) || !isApp || hasNews) return;
  void refresh();
}

const isField = (element: Element | null): boolean =>
  element?.matches('input, textarea, select, [contenteditable]') ?? false;

function controlsIn(frame: HTMLElement): HTMLElement[] {
  return [...frame.querySelectorAll<HTMLElement>('a, button, input, select, textarea')];
}

/** The site's own words where it turns a change down. */
function refusalText(body: string): string {
  const { MESSAGE } = JSON.parse(body) as { MESSAGE?: string };
  return MESSAGE ? `${MESSAGE}.` : 'That didn’t work. Please try again.';
}

/** Addresses of the older web app name the page after "#". */
function pathOfHere(): string {
  const old = /^#(\/.*)$/.exec(location.hash)?.[1];
  if (!old) return location.pathname + location.search;
  return old === '/home' ? '/' : old === '/idle' ? '/app/idle' : old;
}

function staysInPage(link: HTMLAnchorElement, event: MouseEvent): boolean {
  return (
    event.button === 0 &&
    !event.ctrlKey &&
    !event.metaKey &&
    !event.shiftKey &&
    !event.altKey &&
    !link.target &&
    !link.hasAttribute('download') &&
    !link.hasAttribute('data-load') &&
    link.origin === location.origin &&
    !link.pathname.startsWith('/launchpad/') &&
    link.hash === ''
  );
}

export function toast(text: string): void {
  document.querySelector('.toast')?.remove();
  const element = document.createElement('div');
  element.className = 'toast';
  element.setAttribute('role', 'status');
  element.textContent = text;
  document.body.append(element);
  setTimeout(() => element.remove(), 4000);
}

export function startNavigation(): void {
  addEventListener('pointerdown', followPointer, { capture: true });
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest('a') : null;
    if (!link || event.defaultPrevented || !staysInPage(link, event)) return;
    event.preventDefault();
    void show(link.href);
  });

  document.addEventListener('submit', (event) => {
    const form = event.target;
    if (!(form instanceof HTMLFormElement) || !form.closest('#frame')) return;
    event.preventDefault();
    if (form.method === 'get') {
      const query = new URLSearchParams(new FormData(form) as unknown as Record<string, string>);
      void show(`${form.action}?${query}`);
      return;
    }
    const fields = new FormData(form, event.submitter);
    const isUpload = form.enctype === 'multipart/form-data';
    const body = isUpload
      ? fields
      : new URLSearchParams(fields as unknown as Record<string, string>);
    void show(form.action, { send: { method: 'POST', body }, form });
  });

  addEventListener('popstate', () => void show(pathOfHere(), { keepAddress: true }));
  if (location.hash.startsWith('#/')) void show(pathOfHere(), { keepAddress: true });

  // Somebody who comes back to the tab sees what the app or a colleague changed meanwhile.
  document.addEventListener('visibilitychange', showNews);
}
