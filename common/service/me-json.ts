import type { AccountLocalisation } from '../accounts/records';
import { isRecord } from '../values/is-record';
import type { ServiceId } from './ids';

/** Where a site tells who is signed in, below the account's API endpoint. */
export const ME_PATH = 'me.json';

/** Sites differ in what they tell, and in how they write yes and no. */
export interface ServicePerson {
  id?: ServiceId;
  installationId?: ServiceId;
  'first-name'?: string;
  'last-name'?: string;
  'email-address'?: string;
  'avatar-url'?: string;
  /** "account" for an ordinary user. */
  'user-type'?: string;
  'site-owner'?: boolean | string;
  'in-owner-company'?: boolean | string;
  administrator?: boolean | string;
  isClientUser?: boolean;
  /** When asked with `fullprofile`. */
  localization?: AccountLocalisation;
  /** For the live-update socket, when asked with `includeAuth`. */
  auth?: { token?: string; timestamp?: string | number };
}

export function personIn(answer: unknown): ServicePerson | null {
  const person = isRecord(answer) ? answer.person : null;
  return isRecord(person) ? person : null;
}
