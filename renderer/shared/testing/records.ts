import type { AccountRecord } from '@common/accounts/records';
import type { ApiReply } from '@common/requests/records';

/** An account on a site of its own. */
export function accountRecord(uuid: string): AccountRecord {
  const url = `https://${uuid}.lumivane.example/`;
  return {
    _id: uuid,
    uuid,
    account: {
      EU: false,
      installation: { id: 1, name: uuid, url, apiEndPoint: url, region: 'US', code: '' },
      user: { id: 12, firstName: '', lastName: '', email: '', avatar: '' },
    },
  };
}

/** What the service answers, as the main process hands it on. */
export function jsonReply(body: unknown, status = 200): ApiReply {
  const headers = { 'content-type': 'application/json' };
  return { status, statusText: '', headers, body: JSON.stringify(body) };
}
