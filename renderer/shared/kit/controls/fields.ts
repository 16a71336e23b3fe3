/** Widths of text fields by their size. */
export const FIELD_WIDTHS = {
  sm: '125px',
  md: '160px',
  lg: '240px',
  xl: '320px',
  full: '100%',
};

export type FieldSize = keyof typeof FIELD_WIDTHS;

/** What every kind of text field takes… */
export interface FieldProps {
  id?: string;
  modelValue?: string | number;
  placeholder?: string;
  disabled?: boolean;
  readonly?: boolean;
  required?: boolean;
  label?: string;
  helpText?: string;
  /** Laid over the field element's own attributes, such as an `aria-label` where no label is drawn. */
  inputAttrs?: Record<string, unknown>;
}

/** …and tells. */
export interface FieldEvents {
  'update:modelValue': [text: string];
  blur: [event: FocusEvent];
  focus: [event: FocusEvent];
  'help-click': [event: MouseEvent];
}

/** What was typed, always as text: the page decides what a number is. */
export function typedText(event: Event): string {
  const { target } = event;
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
  return isField ? target.value : '';
}
