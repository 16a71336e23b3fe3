import { localisationOf } from '@common/accounts/localisation';
import type { AccountRecord } from '@common/accounts/records';
import type { SettingsRecord } from '@common/settings/records';
import type { Person } from '@dev/site/world/records';
import type { World } from '@dev/site/world/world';
import { mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';

/** Documents of the database, each with its `_id`. */
export type ProfileDocument = AccountRecord | SettingsRecord | { _id: string };

interface Profile {
  /** Who is signed in, each with an account of its own. */
  people: Person[];
  /** Stored beside the accounts. */
  documents?: (accounts: readonly AccountRecord[]) => ProfileDocument[];
}

/**
 * Writes what an earlier run of the app would have left: accounts in the database, and their
 * sessions in the cookie file that older versions kept, which the app takes over at its start.
 */
export function writeProfile(home: string, world: World, profile: Profile): AccountRecord[] {
  const accounts = profile.people.map((person) => accountOf(person, world));
  const documents = [...accounts, ...(profile.documents?.(accounts) ?? [])];
  const lines = documents.map((one) => `${JSON.stringify(one)}\n`);
  const cookies = profile.people.map((person) => [
    accountIdOf(person),
    [{ name: 'lv-auth', ...sessionCookie(person, world) }],
  ]);

  const appData = path.join(home, '.config');
  write(path.join(appData, 'LumivaneTimer/timer.db'), lines.join(''));
  const cookieFile = path.join(appData, 'Lumivane Desktop/account-cookies.json');
  write(cookieFile, JSON.stringify(Object.fromEntries(cookies)));
  return accounts;
}

function write(file: string, content: string): void {
  mkdirSync(path.dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, content, { mode: 0o600 });
}

const accountIdOf = ({ installationId, id }: Person): string => `person-${installationId}-${id}`;

function sessionCookie(person: Person, world: World): { value: string; expirationDate: number } {
  const { token, expiresAt } = world.signIns.createSession(person);
  return { value: token, expirationDate: Date.parse(expiresAt) / 1000 };
}

function accountOf(person: Person, world: World): AccountRecord {
  const { id, host, companyName, code, region, color } = world.installationOf(person);
  const { firstName, lastName, email, avatarUrl: avatar } = person;
  const { dateFormat, timeFormat, timeZone: timezoneJavaRefCode } = person;
  const url = `https://${host}/`;
  const isEU = region === 'eu-west-1';
  const uuid = accountIdOf(person);
  return {
    _id: uuid,
    type: 'account',
    uuid,
    legacyUuid: `${id}_${person.id}`,
    account: {
      installation: {
        id,
        name: companyName,
        url,
        apiEndPoint: url,
        region: isEU ? 'EU' : 'US',
        code,
      },
      user: { id: person.id, firstName, lastName, email, avatar },
      EU: isEU,
    },
    branding: { theme: { color } },
    extra: localisationOf({ dateFormat, timeFormat, timezoneJavaRefCode }),
  };
}
