import { isLocalDay, tsToLocalDateStr } from '../time/local-day';
import { customFieldChoices, customFieldDecimals, type CustomFieldDef } from './custom-fields';

/** What a field's control gives while it is edited. */
export type CustomFieldInput = string | number | boolean | Date | null;

/** By the field's id; a field without an entry has no value. */
export type CustomFieldValues = Record<number, CustomFieldInput | undefined>;

export interface CheckedFieldValue {
  /** As it is sent; null for none. */
  value: string | number | boolean | null;
  /** What is wrong with it, empty when it can be sent. */
  error: string;
}

export interface CustomFieldProblem {
  id: number;
  name: string;
  kind: 'invalid' | 'required';
  message: string;
}

export interface CustomFieldEntry {
  customFieldId: number;
  value: string | number | boolean;
}

const LARGEST_WHOLE = 2 ** 31 - 1;
const LARGEST_DECIMAL = 99_999_999.99;
const LONGEST_URL = 2000;
export const LONGEST_FIELD_TEXT = 255;

const NOTHING: CheckedFieldValue = { value: null, error: '' };
const valid = (value: CheckedFieldValue['value']): CheckedFieldValue => ({ value, error: '' });
const invalid = (error: string): CheckedFieldValue => ({ value: null, error });

export function checkCustomFieldValue(field: CustomFieldDef, raw: unknown): CheckedFieldValue {
  if (field.type === 'checkbox') return typeof raw === 'boolean' ? valid(raw) : NOTHING;
  if (field.type === 'date') return checkDate(raw);

  const text = String(raw ?? '').trim();
  if (!text) return NOTHING;
  switch (field.type) {
    case 'dropdown':
    case 'status': {
      const isChoice = customFieldChoices(field).some(({ value }) => value === text);
      return isChoice ? valid(text) : invalid('Pick one of the options.');
    }
    case 'number-integer':
      return checkWhole(text);
    case 'number-decimal':
    case 'financial':
      return checkDecimal(text, customFieldDecimals(field));
    case 'text-short':
      return text.length <= LONGEST_FIELD_TEXT
        ? valid(text)
        : invalid('Keep it to 255 characters.');
    case 'url':
      return text.length <= LONGEST_URL ? valid(text) : invalid('That address is too long.');
  }
}

function checkDate(raw: unknown): CheckedFieldValue {
  if (!(raw instanceof Date)) return isLocalDay(raw) ? valid(raw) : NOTHING;
  const time = raw.getTime();
  return Number.isNaN(time) ? invalid('Not a valid date.') : valid(tsToLocalDateStr(time));
}

function checkWhole(text: string): CheckedFieldValue {
  if (!/^-?\d+$/.test(text)) return invalid('Enter a whole number.');
  const number = Number(text);
  const isInRange = number <= LARGEST_WHOLE && number >= -LARGEST_WHOLE - 1;
  return isInRange ? valid(number) : invalid('That number is too large.');
}

function checkDecimal(text: string, decimals: number): CheckedFieldValue {
  if (!/^-?(\d+\.?\d*|\.\d+)$/.test(text)) return invalid('Enter a number.');
  const places = text.split('.')[1]?.length ?? 0;
  if (places > decimals) {
    const unit = decimals === 1 ? 'place' : 'places';
    return invalid(
      decimals === 0 ? 'Enter a whole number.' : `Use at most ${decimals} decimal ${unit}.`,
    );
  }
  const number = Number(text);
  if (!Number.isFinite(number)) return invalid('Enter a number.');
  return Math.abs(number) <= LARGEST_DECIMAL ? valid(number) : invalid('That number is too large.');
}

/** What keeps the task from being created, in the order of the fields. */
export function customFieldProblems(
  fields: readonly CustomFieldDef[],
  values: CustomFieldValues,
): CustomFieldProblem[] {
  return fields.flatMap<CustomFieldProblem>((field) => {
    const { id, name } = field;
    const { value, error } = checkCustomFieldValue(field, values[id]);
    if (error) return [{ id, name, kind: 'invalid', message: error }];
    const isMissing = field.required && value === null;
    return isMissing ? [{ id, name, kind: 'required', message: 'Required.' }] : [];
  });
}

/** One line for all problems; empty without any. */
export function summarizeFieldProblems(problems: readonly CustomFieldProblem[]): string {
  const [first, second] = problems;
  if (!first) return '';
  if (!second)
    return first.kind === 'required' ? `${first.name} is required` : `Check ${first.name}`;
  return problems.every(({ kind }) => kind === 'required')
    ? `${problems.length} required fields are empty`
    : `${problems.length} fields need attention`;
}

/** Whether anything was entered, right or wrong. */
export function hasCustomFieldValue(raw: unknown): boolean {
  return typeof raw === 'boolean' || raw instanceof Date || String(raw ?? '').trim() !== '';
}

/** The values that can be sent with a task. */
export function filledCustomFields(
  fields: readonly CustomFieldDef[],
  values: CustomFieldValues,
): CustomFieldEntry[] {
  return fields.flatMap((field) => {
    const { value } = checkCustomFieldValue(field, values[field.id]);
    return value === null ? [] : [{ customFieldId: field.id, value }];
  });
}
