import { localDay } from '../world/local-time';
import { newProject } from '../world/new-project';
import type { Person } from '../world/records';
import type { World } from '../world/world';
import { emptyInstallation } from './installation';
import { addPeople } from './people';

const capital = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** A site as somebody finds it after starting a trial. Answers its owner. */
export function foundSite(world: World, trial: { email: string; company: string }): Person {
  const plainName = trial.company.toLowerCase().replace(/[^a-z0-9]+/g, '') || 'trial';
  const isTaken = (code: string): boolean => world.installations.some((site) => site.code === code);
  let code = plainName;
  for (let number = 2; isTaken(code); number += 1) code = `${plainName}${number}`;

  const site = emptyInstallation({
    id: Math.max(...world.installations.map(({ id }) => id)) + 101,
    host: `${code}.lumivane.example`,
    companyName: trial.company,
    code,
    region: 'us-east-1',
    color: '#7048e8',
  });
  const [firstName = 'New', lastName = 'Owner'] = trial.email.split(/[.@]/).map(capital);
  const founder = { firstName, lastName, jobTitle: 'Founder', company: 0, role: 'owner' as const };
  addPeople(site, [founder], [trial.company]);
  const [owner] = site.people.all();
  if (!owner) throw new Error(`${site.host} has no owner`);
  owner.email = trial.email.trim().toLowerCase();
  world.installations.push(site);

  const project = site.projects.add(newProject('First steps', site.ownerCompanyId, [owner.id]));
  const list = world.tasks.defaultListOf(site, project);
  const dueDate = localDay(world.now(), owner.timeZone);
  for (const name of ['Look around', 'Invite your team', 'Plan your first project']) {
    world.tasks.create(site, owner, list, { name, dueDate, assigneeIds: [owner.id] });
  }
  return owner;
}
