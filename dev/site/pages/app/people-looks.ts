import type { Person } from '../../world/records';

const AVATAR_COLORS = ['#4461d7', '#0f7f65', '#a1560a', '#9a3b84', '#5b5bd6', '#b0421a', '#0e6b83'];

export function fullName(person: Person): string {
  return `${person.firstName} ${person.lastName}`;
}

export function avatarColor(person: Person): string {
  return AVATAR_COLORS[person.id % AVATAR_COLORS.length] ?? '#4461d7';
}

export function initials(person: Person): string {
  return (person.firstName.charAt(0) + person.lastName.charAt(0)).toUpperCase();
}
