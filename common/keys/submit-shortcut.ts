/** What the test reads of a key event, so that values alone decide it. */
export interface KeyPress {
  key: string;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
  altKey: boolean;
  isComposing: boolean;
  defaultPrevented: boolean;
}

/** The keys alone, whoever may have handled the press already. */
export function isSubmitCombination(press: KeyPress, isMac = false): boolean {
  if (press.key !== 'Enter' || press.isComposing || press.shiftKey || press.altKey) return false;
  return isMac ? press.metaKey && !press.ctrlKey : press.ctrlKey && !press.metaKey;
}

/** Cmd+Enter on macOS, Ctrl+Enter elsewhere, that no handler has taken yet. */
export function isSubmitShortcut(press: KeyPress, isMac = false): boolean {
  return !press.defaultPrevented && isSubmitCombination(press, isMac);
}

export function submitShortcutHintFor(isMac: boolean): string {
  return isMac ? 'Cmd+Enter' : 'Ctrl+Enter';
}
