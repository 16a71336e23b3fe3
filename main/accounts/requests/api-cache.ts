import type { ApiReply, ApiRequest } from '@common/requests/records';
import { isRead, ruleFor } from './cache-rules';

const MAX_BODY_LENGTH = 4_194_304;

interface CacheOptions {
  /** The time in milliseconds. */
  now?: () => number;
  maxEntries?: number;
  /** Of all stored bodies together. */
  maxBytes?: number;
}

/** Whose answer it is; a write there makes it stale. */
interface Place {
  accountUuid: string;
  /** With its port. */
  host: string;
}

interface StoredReply extends Place {
  expiresAt: number;
  bytes: number;
  reply: ApiReply;
}

interface PendingReply extends Place {
  reply: Promise<ApiReply>;
}

/** Answers repeated reads of a few lists, for a short time and until the account writes. */
export function createApiCache({
  now = Date.now,
  maxEntries = 200,
  maxBytes = 16_777_216,
}: CacheOptions = {}) {
  /** In the order of their last use, oldest first. */
  const stored = new Map<string, StoredReply>();
  /**
   * A read that is still in here when its answer comes is the newest of its kind, and nothing was
   * written since it began: only then is the answer stored.
   */
  const pending = new Map<string, PendingReply>();
  let bytes = 0;

  function remove(key: string): void {
    bytes -= stored.get(key)?.bytes ?? 0;
    stored.delete(key);
  }

  function find(key: string): ApiReply | undefined {
    const entry = stored.get(key);
    if (!entry) return undefined;
    if (entry.expiresAt <= now()) {
      remove(key);
      return undefined;
    }
    stored.delete(key);
    stored.set(key, entry);
    return entry.reply;
  }

  function store(key: string, entry: StoredReply): void {
    remove(key);
    stored.set(key, entry);
    bytes += entry.bytes;
    for (const oldest of stored.keys()) {
      if (stored.size <= maxEntries && bytes <= maxBytes) break;
      remove(oldest);
    }
  }

  function forget(isMeant: (place: Place) => boolean): void {
    for (const [key, entry] of stored) if (isMeant(entry)) remove(key);
    for (const [key, read] of pending) if (isMeant(read)) pending.delete(key);
  }

  function clearAccount(accountUuid: string): void {
    forget((place) => place.accountUuid === accountUuid);
  }

  function noteWrite(accountUuid: string | null | undefined, address: string): void {
    if (!accountUuid) return;
    if (!URL.canParse(address)) {
      clearAccount(accountUuid);
      return;
    }
    const { host } = new URL(address);
    forget((place) => place.accountUuid === accountUuid && place.host === host);
  }

  async function fetch(request: ApiRequest, send: () => Promise<ApiReply>): Promise<ApiReply> {
    const { accountUuid, url, method = 'GET' } = request;
    const rule = ruleFor(request);
    if (!rule || !accountUuid) {
      const reply = await send();
      if (!isRead(method)) noteWrite(accountUuid, url);
      return reply;
    }

    const key = keyOf(request);
    if (request.cache !== 'reload') {
      const known = find(key);
      if (known) return copyOf(known);
      const underWay = pending.get(key);
      if (underWay) return copyOf(await underWay.reply);
    }

    const read: PendingReply = { accountUuid, host: new URL(url).host, reply: send() };
    pending.set(key, read);
    try {
      const reply = await read.reply;
      if (pending.get(key) === read && isWorthStoring(reply)) {
        const { host } = read;
        const expiresAt = now() + rule.lifetimeMs;
        store(key, { accountUuid, host, expiresAt, bytes: reply.body.length, reply });
      }
      return copyOf(reply);
    } finally {
      if (pending.get(key) === read) pending.delete(key);
    }
  }

  return {
    fetch,
    noteWrite,
    clearAccount,
    clearAll: () => forget(() => true),
    get size() {
      return stored.size;
    },
    get bytes() {
      return bytes;
    },
  };
}

/** The one cache of the request proxy. */
export const apiCache = createApiCache();

function isWorthStoring({ error, status, body }: ApiReply): boolean {
  return !error && status >= 200 && status <= 299 && body.length <= MAX_BODY_LENGTH;
}

function keyOf({ accountUuid, url, headers = {} }: ApiRequest): string {
  const sent = Object.entries(headers).map(([name, value]) => `${name.toLowerCase()}:${value}`);
  return [accountUuid, new URL(url).href, ...sent.sort()].join('\n');
}

/** What a caller changes in its answer must not reach the next one. */
function copyOf(reply: ApiReply): ApiReply {
  return { ...reply, headers: { ...reply.headers } };
}
