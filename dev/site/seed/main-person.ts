import type { Installation, Person } from '../world/records';
import { MAIN_EMAIL } from './people';

export function mainPersonOf(site: Installation): Person {
  const person = site.people.find(({ email }) => email === MAIN_EMAIL);
  if (!person) throw new Error(`${site.host} has no ${MAIN_EMAIL}`);
  return person;
}

/** A colleague who locks files and logs time of his own. */
export function colleagueOf(site: Installation): Person {
  const main = mainPersonOf(site);
  const person = site.people.find((one) => one.id > main.id && !one.isClientUser);
  if (!person) throw new Error(`${site.host} has no colleague`);
  return person;
}
