import type { AccountRecord } from '@common/accounts/records';
import type { ApiReply, ApiRequest } from '@common/requests/records';
import { useAccountStore } from '@shared/accounts/account-store';
import { HEBREW_NAME, LONG_TEXT, LONG_WORD } from './texts';

/** How the site answers: the states that stories show. */
export const sampleSite = { isFailing: false, delay: 0 };

const FIRST = ['Nora', 'Ben', 'Aiko', 'Zoë', 'Mateo', 'Ines', 'Oskar', 'Priya', 'Tom', 'Lena'];
const LAST = ['Finch', 'Adeyemi', 'Tanaka', 'Okafor', 'Silva', 'Berg', 'Novak', 'Rao'];
const COLOURS = ['#2563eb', '#dc2626', '#047857', '', '#b45309', '#7c3aed'];
const many = <Row>(count: number, rowOf: (index: number) => Row) =>
  Array.from({ length: count }, (_, index) => rowOf(index));
const oneOf = (texts: readonly string[], index: number) => texts[index % texts.length] ?? '';

const people = many(5000, (index) => ({
  id: index + 1,
  firstName: oneOf(FIRST, index),
  lastName: `${oneOf(LAST, Math.floor(index / 10))} ${index + 1}`,
}));
Object.assign(people[1] ?? {}, { firstName: HEBREW_NAME, lastName: '' });
Object.assign(people[2] ?? {}, { firstName: LONG_WORD, lastName: 'Berg' });
const teams = many(40, (index) => ({
  id: index + 1,
  name: index ? `Team ${index + 1}` : LONG_TEXT,
  teamLogoColor: oneOf(COLOURS, index),
}));
const tags = many(1000, (index) => ({
  id: index + 1,
  name: [`Release ${index + 1}`, HEBREW_NAME, LONG_TEXT][index < 3 ? index : 0],
  color: oneOf(COLOURS, index),
  projectId: 0,
}));
const projects = many(3000, (index) => ({
  id: index + 1,
  name: `Project ${index + 1}`,
  isStarred: index % 9 === 0,
}));
const tasklists = many(200, (index) => ({ id: index + 1, name: `List ${index + 1}` }));

const keyed = <Row extends { id: number }>(rows: readonly Row[]) =>
  Object.fromEntries(rows.map((row) => [row.id, row]));

/** All people come in one answer: the most that a list ever has to hold. */
function answer({ pathname, searchParams }: URL): unknown {
  const wanted = searchParams.get('searchTerm')?.toLowerCase() ?? '';
  const holds = (...texts: string[]) => texts.join(' ').toLowerCase().includes(wanted);
  if (pathname.endsWith('available.json')) {
    const found = people.filter(({ firstName, lastName }) => holds(firstName, lastName));
    const foundTeams = teams.filter(({ name }) => holds(name));
    return {
      available: [
        ...found.map(({ id }) => ({ id, type: 'users' })),
        ...foundTeams.map(({ id }) => ({ id, type: 'teams' })),
      ],
      included: { users: keyed(found), teams: keyed(foundTeams) },
    };
  }
  if (pathname.endsWith('tags.json')) {
    return { tags: tags.filter(({ name }) => holds(name ?? '')).slice(0, 50) };
  }
  return pathname.endsWith('tasklists.json') ? { tasklists } : { projects };
}

const answers = new Map<string, string>();

/** Finding and writing the answer is the service's work, so a measurement counts it only once. */
function bodyFor(url: string): string {
  const body = answers.get(url) ?? JSON.stringify(answer(new URL(url)));
  answers.set(url, body);
  return body;
}

async function apiRequest({ url }: ApiRequest): Promise<ApiReply> {
  const { isFailing, delay } = sampleSite;
  if (delay) await new Promise((resolve) => setTimeout(resolve, delay));
  return {
    status: isFailing ? 500 : 200,
    statusText: '',
    headers: { 'content-type': 'application/json' },
    body: isFailing ? '{}' : bodyFor(url),
  };
}

/** Signs the story's page in on a site as large as real ones get. */
export function openSampleSite(): void {
  Object.assign(window, { desktop: { apiRequest, logWrite: async () => {} } });
  const url = 'https://acme.lumivane.example/';
  const account: AccountRecord = {
    _id: 'acme',
    uuid: 'acme',
    account: {
      EU: false,
      installation: { id: 1, name: 'Acme', url, apiEndPoint: url, region: 'US', code: '' },
      user: { id: 1, firstName: 'Nora', lastName: 'Finch', email: '', avatar: '' },
    },
  };
  useAccountStore().setCurrentAccount(account, true);
}
