import { readFile } from 'node:fs/promises';

import type { BackupSummary } from '@common/backup/records';
import { isRecord } from '@common/values/is-record';
import { parseJson } from '@common/values/parse-json';
import { textOf } from '@common/values/text-of';
import { RENAME_PAUSES } from '@main/shared/files/busy-files';
import { writeStateFile } from '@main/shared/files/state-file';
import { app } from 'electron';

import { describe, payloadOf, type BackupPayload } from './payload';
import { payloadText } from './payload-text';
import { canDecrypt, canEncrypt, decrypt, encrypt } from './secure-storage';

const MAGIC = 'lumivane-desktop-backup';
const FORMAT_VERSION = 1;

const ENCRYPTED_WARNING =
  'Encrypted for this computer and user account. It cannot be restored elsewhere.';
const PORTABLE_WARNING =
  'NOT ENCRYPTED. This file contains live session cookies for the accounts listed above — treat it like a password.';

interface ReadBackup {
  createdAt: string;
  appVersion: string;
  encrypted: boolean;
  payload: BackupPayload;
}

/** Writes a backup file whole or not at all: one that is there already stays until then. */
export async function writeBackup(
  path: string,
  payload: BackupPayload,
  { encrypted }: { encrypted: boolean },
): Promise<BackupSummary> {
  if (encrypted && !(await canEncrypt())) {
    throw new Error(
      'Encryption is not available on this system. Choose the portable, unencrypted option if you want a backup anyway.',
    );
  }
  const summary = describe(payload);
  const envelope = {
    magic: MAGIC,
    formatVersion: FORMAT_VERSION,
    createdAt: new Date().toISOString(),
    appVersion: app.getVersion(),
    platform: process.platform,
    encrypted,
    summary,
    warning: encrypted ? ENCRYPTED_WARNING : PORTABLE_WARNING,
  };
  const content = encrypted
    ? ['"', await encrypt((await payloadText(payload)).join('')), '"']
    : await payloadText(payload, { space: 2, depth: 1 });
  const beginning = JSON.stringify(envelope, null, 2).slice(0, -'\n}'.length);
  const text = [beginning, ',\n  "payload": ', ...content, '\n}'];
  await writeStateFile(path, text, { mode: 0o600, renamePauses: RENAME_PAUSES });
  return summary;
}

/** Rejects with a sentence for the user when the file is no backup that this app can restore. */
export async function readBackup(path: string): Promise<ReadBackup> {
  const envelope = parseJson(await readFile(path, 'utf8'));
  if (!isRecord(envelope) || envelope['magic'] !== MAGIC) {
    throw new Error('That file is not a Lumivane Desktop backup.');
  }
  const { formatVersion, createdAt, appVersion, encrypted, payload: content } = envelope;
  if (Number(formatVersion) > FORMAT_VERSION) {
    throw new Error(
      `That backup was written by a newer version of the app (format ${String(formatVersion)}). Update and try again.`,
    );
  }
  const payload = payloadOf(encrypted === true ? await decrypted(content) : content);
  if (!payload) throw new Error('That backup is missing its contents and cannot be restored.');
  return {
    createdAt: textOf(createdAt),
    appVersion: textOf(appVersion),
    encrypted: encrypted === true,
    payload,
  };
}

async function decrypted(content: unknown): Promise<unknown> {
  if (typeof content !== 'string') return null;
  if (!(await canDecrypt())) {
    throw new Error('This backup is encrypted and this system cannot decrypt it.');
  }
  try {
    return JSON.parse(await decrypt(content));
  } catch {
    throw new Error(
      'This backup is encrypted for a different computer or user account, so it cannot be restored here.',
    );
  }
}
