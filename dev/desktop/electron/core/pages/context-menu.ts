import type { WebContents } from './web-contents';

/** Runs inside the page, so it may use nothing from outside itself. */
function awaitMenuRequest(): void {
  const scope = globalThis as unknown as { menuRequest: Promise<object | null> };
  scope.menuRequest = new Promise((resolve) => {
    // A page that has a menu of its own refuses ours, and it may do so last.
    const answer = (event: MouseEvent): void => {
      const parameters = describe(event);
      setTimeout(() => resolve(event.defaultPrevented ? null : parameters));
    };
    addEventListener('contextmenu', answer, { once: true, capture: true });
  });

  function describe(event: MouseEvent): object {
    const element = event.composedPath()[0] as HTMLElement;
    const path = event.composedPath().filter((node) => node instanceof Element);
    const link = path.find((node) => node instanceof HTMLAnchorElement);
    const kinds: Record<string, string> = {
      IMG: 'image',
      VIDEO: 'video',
      AUDIO: 'audio',
      CANVAS: 'canvas',
    };
    const mediaType = kinds[element.tagName] ?? 'none';
    const isField = element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement;
    const isEditable = (isField && !element.readOnly) || element.isContentEditable;
    const fieldText = isField
      ? element.value.slice(element.selectionStart ?? 0, element.selectionEnd ?? 0)
      : '';
    const selectionText = fieldText || String(getSelection() ?? '');
    return {
      x: Math.round(event.clientX),
      y: Math.round(event.clientY),
      linkURL: link?.href ?? '',
      linkText: link?.textContent ?? '',
      srcURL: (element as HTMLImageElement).currentSrc ?? '',
      pageURL: location.href,
      frameURL: '',
      mediaType,
      hasImageContents: mediaType === 'image',
      isEditable,
      selectionText,
      misspelledWord: '',
      dictionarySuggestions: [],
      formControlType: 'none',
      menuSourceType: 'mouse',
      editFlags: {
        canUndo: isEditable,
        canRedo: isEditable,
        canCut: isEditable && selectionText !== '',
        canCopy: selectionText !== '',
        canPaste: isEditable,
        canDelete: isEditable && selectionText !== '',
        canSelectAll: true,
        canEditRichly: element.isContentEditable,
      },
    };
  }
}

const world = 'context-menu';

/** A press may also lead to no menu. */
const EVENT_LIMIT_MS = 1000;

/**
 * Waits beside the page for the next right click. Answers the question what it hit, which is null
 * when the page shows a menu of its own.
 */
export async function expectContextMenu(page: WebContents): Promise<() => Promise<object | null>> {
  const ask = async (code: string): Promise<object | null> => {
    try {
      return (await page.mainFrame.executeInWorld(world, code)) as object | null;
    } catch {
      // The page went away meanwhile.
      return null;
    }
  };
  await ask(`(${String(awaitMenuRequest)})()`);
  // Counts from the press on: a busy page may hear of that late.
  const nothing = `new Promise((resolve) => setTimeout(resolve, ${EVENT_LIMIT_MS}, null))`;
  return () => ask(`Promise.race([menuRequest, ${nothing}])`);
}
