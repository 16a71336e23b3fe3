import { CONTROL, tabbableIn } from '@shared/kit/dialogs/dialog-focus';

/** What presses a control, or takes something away. */
const PRESSES = ['Enter', ' ', 'Delete', 'Backspace', 'Escape'];
/**
 * After the last press: a key that is held or pressed twice mustn't press the next row's button as well.
 * What goes away may wait for the service.
 */
const LOOKS_MS = Array.from({ length: 16 }, (_, look) => 400 + 300 * look);
/** Lists that know better where to go on are quicker. */
const GRACE_MS = 50;

interface Place {
  ancestor: Element;
  child: Element;
  /** The child's number in the ancestor. */
  number: number;
}

/**
 * A control that is pressed can go away, with its row or by itself, and the focus with it. Whoever works by
 * keyboard then goes on at what stands in its place, not at the top of the page.
 */
export function catchLostFocus(): void {
  let focused: Element | null = null;
  let places: Place[] = [];
  /** Where the dialogs and lists that stand over the page were opened from. */
  let outside: Place[] = [];
  let looks: ReturnType<typeof setTimeout>[] = [];

  /** It has gone, or has nothing left to press. */
  const isLost = (): boolean =>
    focused !== null &&
    !(focused.isConnected && focused.matches(CONTROL)) &&
    document.activeElement === document.body;

  function look(): void {
    if (isLost()) looks.push(setTimeout(() => isLost() && goOn(focused, places), GRACE_MS));
  }

  function stop(): void {
    looks.forEach(clearTimeout);
    looks = [];
  }

  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof Element)) return;
    focused = target;
    places = placesOf(target);
    if (target.closest('#app')) outside = places;
    else places.push(...outside);
  });
  document.addEventListener('pointerdown', stop, true);
  document.addEventListener(
    'pointerup',
    () => {
      // Whoever pressed beside everything has left that place.
      if (document.activeElement === document.body) [focused, outside] = [null, []];
    },
    true,
  );
  document.addEventListener(
    'keydown',
    ({ key }) => {
      if (!PRESSES.includes(key)) return;
      stop();
      looks = LOOKS_MS.map((delay) => setTimeout(look, delay));
    },
    true,
  );
}

/** From the control's parent outwards. */
function placesOf(control: Element): Place[] {
  const places: Place[] = [];
  let child = control;
  while (child.parentElement && child.parentElement !== document.body) {
    const ancestor = child.parentElement;
    places.push({ ancestor, child, number: [...ancestor.children].indexOf(child) });
    child = ancestor;
  }
  return places;
}

function goOn(lost: Element | null, places: Place[]): void {
  for (const { ancestor, child, number } of places) {
    if (!ancestor.isConnected || !(ancestor instanceof HTMLElement)) continue;
    // A list that is one stop, with its rows.
    if (ancestor.tabIndex >= 0) {
      ancestor.focus();
      return;
    }
    // The same button of the next row.
    const column = [...child.querySelectorAll(CONTROL)].findIndex((control) => control === lost);
    const stops = tabbableIn(ancestor);
    const siblings = [...ancestor.children];
    for (const next of [...siblings.slice(number), ...siblings.slice(0, number).reverse()]) {
      const own = stops.filter((stop) => next.contains(stop));
      const nearest = own[column] ?? own[0];
      if (!nearest) continue;
      // A day's column begins far from here, and mustn't take the page along.
      const isLong = next.clientHeight > innerHeight;
      const target = (isLong && own.find(isInSight)) || nearest;
      target.focus({ preventScroll: isLong });
      return;
    }
  }
}

function isInSight(control: HTMLElement): boolean {
  const { left, top, width, height } = control.getBoundingClientRect();
  return control.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}
