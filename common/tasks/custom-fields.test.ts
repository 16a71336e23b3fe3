import { expect, it } from 'vitest';
import {
  checkCustomFieldValue,
  customFieldProblems,
  filledCustomFields,
  hasCustomFieldValue,
  summarizeFieldProblems,
} from './custom-field-values';
import {
  customFieldChoices,
  customFieldDecimals,
  readCustomFields,
  type CustomFieldDef,
} from './custom-fields';

const field = (type: CustomFieldDef['type'], more: Partial<CustomFieldDef> = {}) => ({
  id: 1,
  name: 'Budget',
  type,
  required: false,
  description: '',
  currencyCode: '',
  options: {},
  ...more,
});
const decimals = (count: unknown) => field('number-decimal', { options: { decimals: count } });
const list = field('dropdown', { options: { choices: [{ value: ' Red ' }] } });

it.each([
  [field('checkbox'), false, false],
  [field('checkbox'), undefined, null],
  [field('date'), new Date(2026, 4, 9, 23), '2026-05-09'],
  [field('date'), '2026-05-09', '2026-05-09'],
  [field('date'), 'tomorrow', null],
  [list, 'Red', 'Red'],
  [field('number-integer'), ' -2147483648 ', -2147483648],
  [field('number-integer'), '2147483647', 2147483647],
  [field('number-decimal'), '1.', 1],
  [field('financial'), '-.25', -0.25],
  [field('financial'), '99999999.99', 99999999.99],
  [field('text-short'), ` ${'x'.repeat(255)} `, 'x'.repeat(255)],
  [field('url'), 'no address', 'no address'],
  [field('url'), '  ', null],
])('sends the value of a %o', (one, raw, value) => {
  expect(checkCustomFieldValue(one, raw)).toEqual({ value, error: '' });
});

it.each([
  [field('date'), new Date(NaN), 'Not a valid date.'],
  [list, 'Blue', 'Pick one of the options.'],
  [field('number-integer'), '+1', 'Enter a whole number.'],
  [field('number-integer'), '2147483648', 'That number is too large.'],
  [field('number-integer'), '-2147483649', 'That number is too large.'],
  [field('number-decimal'), '+1', 'Enter a number.'],
  [field('number-decimal'), '.', 'Enter a number.'],
  [field('number-decimal'), '-', 'Enter a number.'],
  [field('number-decimal'), '1e3', 'Enter a number.'],
  [decimals(0), '1.5', 'Enter a whole number.'],
  [decimals(1), '1.55', 'Use at most 1 decimal place.'],
  [decimals(5), '1.555', 'Use at most 2 decimal places.'],
  [field('financial'), '100000000', 'That number is too large.'],
  [field('text-short'), 'x'.repeat(256), 'Keep it to 255 characters.'],
  [field('url'), 'x'.repeat(2001), 'That address is too long.'],
])('refuses a wrong value of a %o', (one, raw, error) => {
  expect(checkCustomFieldValue(one, raw)).toEqual({ value: null, error });
});

it('names what keeps a task from being created', () => {
  const fields = [
    field('checkbox', { id: 1, name: 'Agreed', required: true }),
    field('number-integer', { id: 2, name: 'Rooms', required: true }),
    field('text-short', { id: 3 }),
  ];
  const empty = customFieldProblems(fields, {});
  expect(empty.map(({ name, kind, message }) => `${name} ${kind} ${message}`)).toEqual([
    'Agreed required Required.',
    'Rooms required Required.',
  ]);
  const wrong = customFieldProblems(fields, { 1: false, 2: 'two', 3: 'Late' });
  expect(
    [empty, empty.slice(1), wrong, [...empty, ...wrong], []].map(summarizeFieldProblems),
  ).toEqual([
    '2 required fields are empty',
    'Rooms is required',
    'Check Rooms',
    '3 fields need attention',
    '',
  ]);
  expect(filledCustomFields(fields, { 1: false, 2: 'two', 3: 'Late' })).toEqual([
    { customFieldId: 1, value: false },
    { customFieldId: 3, value: 'Late' },
  ]);
});

it('tells whether anything was entered', () => {
  expect([false, new Date(), 0, 'x'].every(hasCustomFieldValue)).toBe(true);
  expect([null, undefined, '', '  '].some(hasCustomFieldValue)).toBe(false);
});

it('reads the definitions and choices that can be used', () => {
  const fields = readCustomFields([
    { id: 4, name: '  ', type: 'url', required: 1, options: null },
    { id: 4, name: 'Again', type: 'url' },
    { id: 5, name: 'Old', type: 'url', deleted: true },
    { id: 6, name: 'New', type: 'formula' },
    { id: 0, name: 'No id', type: 'url' },
    null,
  ]);
  expect(fields).toEqual([field('url', { id: 4, name: 'Field 4' })]);
  const choices = [
    { value: 'Red ', color: '#F00' },
    { value: 'Red', color: '#000' },
    { value: 'Blue', color: 'blue' },
    { value: ' ' },
    { value: 3 },
  ];
  expect(customFieldChoices({ options: { choices } })).toEqual([
    { value: 'Red', color: '#F00' },
    { value: 'Blue', color: null },
  ]);
  expect(
    [0, 1, 9, -1, '1', undefined].map((count) => customFieldDecimals(decimals(count))),
  ).toEqual([0, 1, 2, 2, 2, 2]);
});
