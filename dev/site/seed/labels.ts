import type { CustomField, Installation } from '../world/records';

const TAGS: [string, string][] = [
  ['Urgent', '#d6336c'],
  ['Waiting for client', '#f59f00'],
  ['Quick win', '#37b24d'],
  ['Meeting', '#4263eb'],
  ['Research', '#7048e8'],
  ['Bug', '#e03131'],
  ['Travel', '#0ca678'],
  ['Paperwork', '#868e96'],
];

type FieldPlan = Pick<CustomField, 'name' | 'type'> & Partial<CustomField>;

/** One field of every type, one of a type that clients don't know yet, and a deleted one. */
const CUSTOM_FIELDS: FieldPlan[] = [
  { name: 'Needs sign-off', type: 'checkbox' },
  { name: 'Review date', type: 'date' },
  {
    name: 'Phase',
    type: 'dropdown',
    choices: [
      { value: 'Concept', color: '#4263eb' },
      { value: 'Production', color: '#f59f00' },
      { value: 'Aftercare', color: '#37b24d' },
    ],
  },
  { name: 'Story points', type: 'number-integer' },
  { name: 'Floor area', type: 'number-decimal', decimals: 2 },
  { name: 'Material costs', type: 'financial', currencyCode: 'EUR', decimals: 2 },
  {
    name: 'Client mood',
    type: 'status',
    choices: [
      { value: 'Happy', color: '#37b24d' },
      { value: 'Worried', color: '#e03131' },
    ],
  },
  { name: 'Order number', type: 'text-short', description: 'As it stands on the order' },
  { name: 'Reference page', type: 'url' },
  { name: 'Location', type: 'geo-area' },
  { name: 'Fax number', type: 'text-short', deleted: true },
];

/** Tags and custom fields, and the team that tasks can be given to. */
export function addLabels(site: Installation): void {
  for (const [name, color] of TAGS) site.tags.add({ name, color, projectId: 0 });
  const staff = site.people.where((person) => !person.isClientUser);
  site.teams.add({
    name: 'Design and Content',
    color: '#7048e8',
    memberIds: staff.slice(2, 6).map(({ id }) => id),
  });
  for (const field of CUSTOM_FIELDS) addCustomField(site, field);
}

export function addCustomField(site: Installation, field: FieldPlan): void {
  site.customFields.add({
    projectId: 0,
    required: false,
    description: '',
    deleted: false,
    ...field,
  });
}
