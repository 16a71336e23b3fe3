/** Widths of text fields by their size. */
export const FIELD_WIDTHS = {
  sm: '125px',
  md: '160px',
  lg: '240px',
  xl: '320px',
  full: '100%',
};

export type FieldSize = keyof typeof FIELD_WIDTHS;

/** What was typed, always as text: the page decides what a number is. */
export function typedText(event: Event): string {
  const { target } = event;
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  return isField ? target.value : '';
}
