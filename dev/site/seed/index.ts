import { localDay } from '../world/local-time';
import type { Contents } from '../world/contents';
import type { Installation } from '../world/records';
import { addCalendars } from './calendars';
import { addFiles } from './files';
import { emptyInstallation } from './installation';
import { ACME_COMPANIES, ACME_PEOPLE, addPeople, BETA_COMPANIES, BETA_PEOPLE } from './people';
import { addNotebooks } from './notebooks';
import { addProjects, type SeedDay } from './projects';
import { Random } from './random';
import { addSpecialProjects } from './special-projects';
import { addLabels } from './labels';
import { addTaskDetails } from './task-details';
import { addTimeLogs } from './time-logs';
import { addTimers } from './timers';
import { ACME_PROJECTS, BETA_PROJECTS } from './work-catalogue';

/** Two sites in two regions with people, work, time and files around today. */
export function seedInstallations(now: Date, contents: Contents): Installation[] {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const day: SeedDay = { now, today: localDay(now, timeZone) };

  const acme = emptyInstallation({
    id: 380101,
    host: 'acme.lumivane.example',
    companyName: 'Acme Studio',
    code: 'acme',
    region: 'us-east-1',
    color: '#2f6fed',
  });
  addPeople(acme, ACME_PEOPLE, ACME_COMPANIES);
  const beta = emptyInstallation({
    id: 380202,
    host: 'beta.lumivane.example',
    companyName: 'Beta Works',
    code: 'beta',
    region: 'eu-west-1',
    color: '#0f9d7a',
  });
  addPeople(beta, BETA_PEOPLE, BETA_COMPANIES);

  for (const [site, plans] of [
    [acme, ACME_PROJECTS],
    [beta, BETA_PROJECTS],
  ] as const) {
    const random = new Random(site.id);
    addLabels(site);
    addProjects(site, plans, random, day);
    addSpecialProjects(site, day);
    addTaskDetails(site, random, day);
    addTimeLogs(site, random, day);
    addTimers(site, day);
    addCalendars(site, day);
    addFiles(site, random, day, contents);
    addNotebooks(site, random);
  }
  return [acme, beta];
}
