import { ACCOUNT_PATH, accountIn, type ServiceAccount } from '@common/service/account-json';
import type { ServiceId } from '@common/service/ids';
import { ME_PATH, personIn, type ServicePerson } from '@common/service/me-json';
import { apiClient } from '@shared/api/api-client';

/** The payload that signs the socket in, in the order that the service reads. */
export interface SocketAuthMessage {
  clientVersion: number;
  installationId: ServiceId;
  userId?: ServiceId;
  fname?: string;
  lname?: string;
  authToken: string;
  timestamp: string | number;
}

export interface SocketDestination {
  server: string;
  path: string;
}

const CLIENT_VERSION = 1.1;

/** Asks the service who signs in. Kept in memory alone, for one socket. */
export async function readPerson(): Promise<ServicePerson & { auth: { token: string } }> {
  const person = personIn((await apiClient.get(`${ME_PATH}?includeAuth=true`)).response);
  if (!person?.auth?.token || !person.auth.timestamp) {
    throw new Error('User authentication data not available');
  }
  return person as ServicePerson & { auth: { token: string } };
}

/** Asks the service where its live updates come from. */
export async function readSiteAccount(): Promise<ServiceAccount | null> {
  return accountIn((await apiClient.get(ACCOUNT_PATH)).response);
}

export function destinationOf(account: ServiceAccount | null): SocketDestination {
  const urls = account?.environment?.serviceUrls;
  if (!account || !urls) throw new Error('Account configuration not available');
  if (!urls.notificationServer) throw new Error('Notification server URL not configured');
  return { server: urls.notificationServer, path: `/socket.io/${account.id}` };
}

export function authMessageOf(person: ServicePerson, installationId: ServiceId): SocketAuthMessage {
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
