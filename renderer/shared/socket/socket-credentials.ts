import type { ServiceId } from '@common/service/ids';
import { apiClient } from '@shared/api/api-client';

/** The payload that signs the socket in, in the order that the service reads. */
export interface SocketAuthMessage {
  clientVersion: number;
  installationId: ServiceId;
  userId: ServiceId;
  fname?: string;
  lname?: string;
  authToken: string;
  timestamp: string | number;
}

interface Person {
  id: ServiceId;
  'first-name'?: string;
  'last-name'?: string;
  auth?: { token?: string; timestamp?: string | number };
}

interface SiteAccount {
  id: ServiceId;
  environment?: { serviceUrls?: { notificationServer?: string } };
}

export interface SocketDestination {
  server: string;
  path: string;
}

const CLIENT_VERSION = 1.1;

/** Asks the service who signs in. Kept in memory alone, for one socket. */
export async function readPerson(): Promise<Person & { auth: { token: string } }> {
  const { response } = await apiClient.get<{ person?: Person }>('/me.json?includeAuth=true');
  const person = response?.person;
  if (!person?.auth?.token || !person.auth.timestamp) {
    throw new Error('User authentication data not available');
  }
  return person as Person & { auth: { token: string } };
}

/** Asks the service where its live updates come from. */
export async function readSiteAccount(): Promise<SiteAccount | undefined> {
  return (await apiClient.get<{ account?: SiteAccount }>('/account.json')).response?.account;
}

export function destinationOf(account: SiteAccount | undefined): SocketDestination {
  const urls = account?.environment?.serviceUrls;
  if (!account || !urls) throw new Error('Account configuration not available');
  if (!urls.notificationServer) throw new Error('Notification server URL not configured');
  return { server: urls.notificationServer, path: `/socket.io/${account.id}` };
}

export function authMessageOf(person: Person, installationId: ServiceId): SocketAuthMessage {
  return {
    clientVersion: CLIENT_VERSION,
    installationId,
    userId: person.id,
    fname: person['first-name'],
    lname: person['last-name'],
    authToken: person.auth?.token ?? '',
    timestamp: person.auth?.timestamp ?? '',
  };
}
