import type { SiteReply } from '../routes';

/** Creation answers the new id in a header, besides what the body tells. */
export function created(id: number, body: object = {}): SiteReply {
  return {
    status: 201,
    headers: { id: String(id) },
    body: { id: String(id), STATUS: 'OK', ...body },
  };
}

export const DONE: SiteReply = { body: { STATUS: 'OK' } };

export function notFound(what: string): SiteReply {
  return refused(404, `${what} not found`);
}

/** What is uploaded doesn't fit into what is left of the site's storage. */
export function storageFull(): SiteReply {
  return refused(413, 'There is not enough space left on this site');
}

/** Clients read the text of a refusal from either form. */
export function refused(status: number, message: string): SiteReply {
  return { status, body: { MESSAGE: message, errors: [{ title: message, detail: message }] } };
}
