import { onScopeDispose, shallowRef, type ShallowRef } from 'vue';

/** The page shows one such tooltip at a time: whoever shows one sends this on the document before. */
const DISMISS = 'dismiss-pinned-tooltip';
/** Long enough to get from the card into its tooltip. */
const HIDE_DELAY_MS = 150;

export interface ShownTooltip<Kind extends string = string> {
  kind: Kind;
  /** What is pointed at, as it stood then. */
  anchor: DOMRect;
}

interface CardTooltip<Kind extends string> {
  /** Somebody has pointed at the card: until then it needs no `CardTooltip.vue`. */
  isUsed: Readonly<ShallowRef<boolean>>;
  /** What `CardTooltip.vue` shows. */
  tooltip: Readonly<ShallowRef<ShownTooltip<Kind> | null>>;
  /** The pointer or the focus has come to a part of the card that explains itself. */
  point(kind: Kind, event: Event, delay?: number): void;
  /** It has left that part, or the tooltip. */
  leave(): void;
  /** The pointer is in the tooltip. */
  stay(): void;
  hide(): void;
}

/** The tooltips of one card, of which only one can be seen. */
export function useCardTooltip<Kind extends string>(): CardTooltip<Kind> {
  const isUsed = shallowRef(false);
  const tooltip = shallowRef<ShownTooltip<Kind> | null>(null);
  let showTimer: ReturnType<typeof setTimeout> | undefined;
  let hideTimer: ReturnType<typeof setTimeout> | undefined;

  function stay(): void {
    clearTimeout(hideTimer);
  }

  function hide(): void {
    clearTimeout(showTimer);
    stay();
    tooltip.value = null;
  }

  function leave(): void {
    clearTimeout(showTimer);
    stay();
    hideTimer = setTimeout(hide, HIDE_DELAY_MS);
  }

  function point(kind: Kind, { currentTarget }: Event, delay = 0): void {
    if (!isUsed.value) document.addEventListener(DISMISS, hide);
    isUsed.value = true;
    clearTimeout(showTimer);
    if (!(currentTarget instanceof Element)) return;
    if (tooltip.value?.kind === kind) stay();
    const show = (): void => {
      document.dispatchEvent(new Event(DISMISS));
      tooltip.value = { kind, anchor: currentTarget.getBoundingClientRect() };
    };
    if (delay) showTimer = setTimeout(show, delay);
    else show();
  }

  onScopeDispose(() => {
    document.removeEventListener(DISMISS, hide);
    hide();
  });

  return { isUsed, tooltip, point, leave, stay, hide };
}
