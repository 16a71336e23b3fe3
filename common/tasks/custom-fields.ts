import { hexColour } from '../values/hex-colour';
import { isRecord } from '../values/is-record';
import { textOf } from '../values/text-of';

/** The kinds of fields that a task form can show; fields of other kinds are left to the web app. */
export const CUSTOM_FIELD_TYPES = [
  'checkbox',
  'date',
  'dropdown',
  'number-integer',
  'number-decimal',
  'financial',
  'status',
  'text-short',
  'url',
] as const;

/** A field that a project defines for its tasks. */
export interface CustomFieldDef {
  id: number;
  name: string;
  type: (typeof CUSTOM_FIELD_TYPES)[number];
  required: boolean;
  description: string;
  currencyCode: string;
  /** As the service gives them: the choices of a list, the decimals of a number. */
  options: Record<string, unknown>;
}

interface CustomFieldChoice {
  value: string;
  color: string | null;
}

/** The usable definitions among the service's rows, in its order. */
export function readCustomFields(rows: readonly unknown[]): CustomFieldDef[] {
  const fields = new Map<number, CustomFieldDef>();
  for (const row of rows) {
    if (!isRecord(row) || row.deleted === true) continue;
    const id = Number(row.id);
    const type = CUSTOM_FIELD_TYPES.find((known) => known === row.type);
    if (!type || !Number.isInteger(id) || id <= 0 || fields.has(id)) continue;
    fields.set(id, {
      id,
      name: textOf(row.name).trim() || `Field ${id}`,
      type,
      required: row.required === true,
      description: textOf(row.description),
      currencyCode: textOf(row.currencyCode),
      options: isRecord(row.options) ? row.options : {},
    });
  }
  return [...fields.values()];
}

export function customFieldChoices({
  options,
}: Pick<CustomFieldDef, 'options'>): CustomFieldChoice[] {
  const choices = new Map<string, CustomFieldChoice>();
  for (const choice of Array.isArray(options.choices) ? options.choices : []) {
    const value = isRecord(choice) ? textOf(choice.value).trim() : '';
    if (value && !choices.has(value)) choices.set(value, { value, color: hexColour(choice.color) });
  }
  return [...choices.values()];
}

const MOST_DECIMALS = 2;

/** How many digits a number of the field takes after the point. */
export function customFieldDecimals({
  type,
  options,
}: Pick<CustomFieldDef, 'type' | 'options'>): number {
  if (type === 'number-integer') return 0;
  const { decimals } = options;
  const isCount = typeof decimals === 'number' && Number.isInteger(decimals) && decimals >= 0;
  return isCount ? Math.min(decimals, MOST_DECIMALS) : MOST_DECIMALS;
}
