import { expect, it } from 'vitest';
import {
  assigneeInitials,
  assigneeName,
  personDisplayName,
  personInitials,
} from './assignee-names';
import { ANYONE, toggleAssignee, withoutAssignee, type AssigneeRef } from './assignees';
import { readAssigneesPage } from './assignees-page';

const user = (id: number | string, names: Partial<AssigneeRef> = {}): AssigneeRef => ({
  type: 'user',
  id,
  ...names,
});
const team = (id: number, name?: string): AssigneeRef => ({ type: 'team', id, name });

it('is for anyone as long as nobody is chosen', () => {
  const one = toggleAssignee([ANYONE], user(5));
  expect(one).toEqual([user(5)]);
  // A team can have the same id, and ids come as numbers or texts.
  const two = toggleAssignee(one, team(5));
  expect(two).toEqual([user(5), team(5)]);
  expect(toggleAssignee(two, user('5'))).toEqual([team(5)]);
  expect(withoutAssignee([team(5)], team(5))).toEqual([ANYONE]);
  expect(withoutAssignee([], user(1))).toEqual([ANYONE]);
});

it.each([
  [ANYONE, 'Anyone', 'A'],
  [user(1, { firstName: 'Nora', lastName: 'finch' }), 'Nora finch', 'NF'],
  [user(2, { firstName: '', lastName: 'Berg' }), 'Berg', 'B'],
  [user(3), 'Unknown User', '?'],
  [user('12', { firstName: 'Ben' }), 'Ben (Me)', 'B'],
  [user(12), ' (Me)', '?'],
  [team(12, 'design crew two'), 'design crew two', 'DC'],
  [team(1, 'Support'), 'Support', 'SU'],
  [team(1, '🚀 Launch'), '🚀 Launch', '🚀L'],
  [team(1), '', '?'],
])('shows %o as "%s" and %s', (one, name, initials) => {
  expect(assigneeName(one, 12)).toBe(name);
  expect(assigneeInitials(one)).toBe(initials);
});

it.each([
  [user(1, { firstName: 'Mary Ann', lastName: 'Smith' }), 'Mary Ann Smith', 'MS'],
  [user(7, { name: 'Nora' }), 'Nora', 'N'],
  [user(7), 'User 7', 'U7'],
  [team(42), 'Team 42', 'T4'],
  [null, '', '?'],
])('names %o "%s" in a row, %s in short', (one, name, initials) => {
  expect(personDisplayName(one)).toBe(name);
  expect(personInitials(one)).toBe(initials);
});

it('reads people and teams in the order given, without those that have no record', () => {
  const page = readAssigneesPage({
    available: [
      { id: 2, type: 'users' },
      { id: 9, type: 'users' },
      { id: 2, type: 'teams' },
      { id: 1, type: 'users' },
      { id: 1, type: 'companies' },
    ],
    included: {
      users: { 1: { id: 1, firstName: 'Ben' }, 2: { id: 2, firstName: 'Nora', avatarUrl: null } },
      teams: { 2: { id: 2, name: 'Design', teamLogoColor: '#123456' } },
    },
    meta: { nextCursor: 'abc' },
  });
  expect(page.users.map(({ firstName }) => firstName)).toEqual(['Nora', 'Ben']);
  expect(page.teams).toEqual([{ type: 'team', id: 2, name: 'Design', teamLogoColor: '#123456' }]);
  expect(page.nextCursor).toBe('abc');
  expect(readAssigneesPage(null)).toEqual({ users: [], teams: [], nextCursor: '' });
});
