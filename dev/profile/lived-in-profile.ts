import type { AccountRecord } from '@common/accounts/records';
import type { GuessRule } from '@common/time-assistant/records/rules';
import { mainPersonOf } from '@dev/site/seed/main-person';
import type { Installation } from '@dev/site/world/records';
import type { World } from '@dev/site/world/world';
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { recordedDocuments } from './activity/recorded-documents';
import { studioDays } from './activity/studio-days';
import { writeProfile } from './signed-in-profile';

/** Today is the last of them. */
const DAYS = 8;

/** The profile of somebody who has used the app for a while, the Time Assistant above all. */
export function writeLivedInProfile(home: string, world: World): void {
  const [site] = world.installations;
  if (!site) return;
  const [account] = writeProfile(home, world, {
    people: [mainPersonOf(site)],
    documents: ([{ uuid } = { uuid: '' }]) => [
      { _id: 'settings', type: 'settings' as const, timeAssistantEnabled: true },
      ...Array.from({ length: DAYS }, (_, ago) => {
        const tell = studioDays[ago % studioDays.length];
        return tell ? recordedDocuments(tell, uuid, -ago) : [];
      }).flat(),
    ],
  });
  if (!account) return;
  const rules = rulesOf(account, site);
  const file = path.join(home, '.config/LumivaneTimer/time-assistant-rules.json');
  writeFileSync(file, JSON.stringify({ rules }), { mode: 0o600 });
}

/** By now the person has told the app where some of the work belongs. */
function rulesOf({ uuid }: AccountRecord, site: Installation): GuessRule[] {
  const words = { webshop: 'Bramble Online Shop', clinic: 'Clinic Booking App' };
  const now = Date.now();
  return Object.entries(words).flatMap(([pattern, projectName]) => {
    const project = site.projects.find(({ name }) => name === projectName);
    if (!project) return [];
    return {
      id: `rule-${pattern}`,
      accountUuid: uuid,
      name: projectName,
      enabled: true,
      field: 'title',
      matchType: 'contains',
      pattern,
      target: { projectId: String(project.id), projectName, taskId: null, taskName: null },
      schedule: { days: [], from: '', to: '' },
      createdAt: now,
      updatedAt: now,
    };
  });
}
