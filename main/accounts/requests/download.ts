import { open, rm } from 'node:fs/promises';
import { sessionManager } from '../session-manager';
import { send, type AnswerHead, type Outcome } from './send';

interface Download {
  accountUuid: string | null;
  url: string;
  /** The file to write; one that is there already is replaced. */
  path: string;
  /** Looks at the answer before anything is written. False leaves the file alone. */
  accepts(head: AnswerHead): boolean;
  /** Whether a redirect to this address may be followed. */
  follows(address: string): boolean;
  /** `whole` is null for an answer that doesn't tell its length. */
  onProgress?(received: number, whole: number | null): void;
  timeoutMs: number;
  /** The longest wait for the next piece. */
  stallMs: number;
  signal?: AbortSignal;
}

type DownloadOutcome =
  | { kind: 'saved'; head: AnswerHead; bytes: number }
  | { kind: 'not-accepted'; head: AnswerHead }
  /** The disk's error. */
  | { kind: 'unwritable'; error: unknown }
  | Exclude<Outcome, { kind: 'answered' }>;

/**
 * Writes what the service answers into a file, in the account's own session. The bytes pass through
 * as the disk takes them, whatever their number. Never rejects, and leaves no half file behind.
 */
export async function download(options: Download): Promise<DownloadOutcome> {
  const { accountUuid, url, path, accepts, follows, timeoutMs, stallMs, signal } = options;
  const writing: Writing = { bytes: 0, hasBegun: false, ended: Promise.resolve() };
  let unwanted: AnswerHead | undefined;

  const outcome = await send({
    url,
    session: await sessionManager.sessionForRequest(accountUuid),
    withCookies: true,
    cache: 'no-store',
    redirect: follows,
    timeoutMs,
    stallMs,
    signal,
    async takeBody(head, body) {
      if (!accepts(head)) {
        unwanted = head;
        throw new Error('The answer is not wanted');
      }
      const written = writeBody(options, head, body, writing);
      writing.ended = written.catch(() => undefined);
      await written;
    },
  });
  if (outcome.kind === 'answered') {
    return { kind: 'saved', head: outcome.answer, bytes: writing.bytes };
  }
  // The file must be closed before it can go.
  await writing.ended;
  if (writing.hasBegun) await rm(path, { force: true }).catch(() => undefined);
  if (unwanted) return { kind: 'not-accepted', head: unwanted };
  return writing.diskError ? { kind: 'unwritable', ...writing.diskError } : outcome;
}

/** Pieces come small, and each write to the disk is a wait. */
const WRITE_BYTES = 524_288;

interface Writing {
  bytes: number;
  hasBegun: boolean;
  diskError?: { error: unknown };
  /** Settles when the file is closed, and never rejects. */
  ended: Promise<void>;
}

async function writeBody(
  { path, onProgress }: Download,
  { headers }: AnswerHead,
  body: AsyncIterable<Buffer>,
  writing: Writing,
): Promise<void> {
  const onDisk = async <Result>(work: Promise<Result>): Promise<Result> => {
    try {
      return await work;
    } catch (error) {
      writing.diskError = { error };
      throw error;
    }
  };
  const whole = Number(headers['content-length']) || null;
  const file = await onDisk(open(path, 'w'));
  writing.hasBegun = true;
  let held: Buffer[] = [];
  let heldBytes = 0;
  const writeHeld = async (): Promise<void> => {
    const pieces = held;
    held = [];
    heldBytes = 0;
    await onDisk(file.writeFile(Buffer.concat(pieces)));
  };
  try {
    for await (const piece of body) {
      held.push(piece);
      heldBytes += piece.length;
      if (heldBytes >= WRITE_BYTES) await writeHeld();
      writing.bytes += piece.length;
      onProgress?.(writing.bytes, whole);
    }
    await writeHeld();
  } finally {
    await onDisk(file.close());
  }
}
