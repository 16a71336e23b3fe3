import type {
  PastedItem,
  RegisteredFile,
  RegisteredFiles,
  SkippedFile,
  SkipReason,
} from '@common/attachments/records';
import { randomUUID } from 'node:crypto';
import { stat } from 'node:fs/promises';
import path from 'node:path';
import { isTypeName, typeForName } from './file-types';
import { pastedName } from './pasted-name';

const MAX_FILE_BYTES = 262_144_000;
const MAX_PASTED_BYTES = 52_428_800;
const MAX_TOKENS = 50;

/** A page's id, or a name that a part of the main process gives itself. */
export type Owner = number | string;

type FileContent =
  { kind: 'path'; path: string; modifiedMs: number } | { kind: 'bytes'; bytes: Buffer };

export interface Registration extends RegisteredFile {
  owner: Owner;
  content: FileContent;
}

type Candidate = { name: string } & (
  { skipped: SkipReason; size?: number } | { size: number; type: string; content: FileContent }
);

/** The files that may be uploaded, each by a token that answers only to its owner. */
export class FileRegistry {
  private readonly files = new Map<string, Registration>();

  async addPaths(
    owner: Owner,
    paths: readonly string[],
    { allowEmpty = false } = {},
  ): Promise<RegisteredFiles> {
    const candidates: Candidate[] = [];
    for (const file of paths) {
      if (typeof file !== 'string' || !path.isAbsolute(file)) continue;
      candidates.push(await examine(file, allowEmpty));
    }
    return this.register(owner, candidates);
  }

  addPasted(owner: Owner, items: readonly PastedContent[]): RegisteredFiles {
    return this.register(owner, items.flatMap(examinePasted));
  }

  /** Undefined for a token of somebody else, too. */
  find(owner: Owner, token: string): Registration | undefined {
    const file = this.files.get(token);
    return file?.owner === owner ? file : undefined;
  }

  tokensOf(owner: Owner): string[] {
    return [...this.files.values()].flatMap((file) => (file.owner === owner ? file.token : []));
  }

  forget(token: string): void {
    this.files.delete(token);
  }

  private register(owner: Owner, candidates: readonly Candidate[]): RegisteredFiles {
    const files: RegisteredFile[] = [];
    const skipped: SkippedFile[] = [];
    let free = MAX_TOKENS - this.tokensOf(owner).length;
    for (const candidate of candidates) {
      const { name, size } = candidate;
      if ('skipped' in candidate) {
        skipped.push({ name, reason: candidate.skipped, ...(size !== undefined && { size }) });
      } else if (free <= 0) {
        skipped.push({ name, reason: 'too-many' });
      } else {
        const file = { token: randomUUID(), name, size: candidate.size, type: candidate.type };
        this.files.set(file.token, { ...file, owner, content: candidate.content });
        files.push(file);
        free -= 1;
      }
    }
    return { files, skipped };
  }
}

async function examine(file: string, allowEmpty: boolean): Promise<Candidate> {
  const name = path.basename(file);
  const found = await stat(file).catch(() => null);
  if (!found) return { name, skipped: 'unreadable' };
  const { size, mtimeMs: modifiedMs } = found;
  if (!found.isFile()) return { name, skipped: found.isDirectory() ? 'folder' : 'not-a-file' };
  if (size === 0 && !allowEmpty) return { name, skipped: 'empty' };
  if (size > MAX_FILE_BYTES) return { name, skipped: 'too-large', size };
  return { name, size, type: typeForName(name), content: { kind: 'path', path: file, modifiedMs } };
}

export type PastedContent = Exclude<PastedItem, { path: string }>;

function examinePasted(item: PastedContent): Candidate[] {
  const given = isTypeName(item.type) ? item.type : '';
  const name = pastedName(item.name ?? '', given);
  const bytes = 'bytes' in item && item.bytes instanceof Uint8Array ? item.bytes : undefined;
  const size = bytes?.length ?? ('size' in item ? item.size : 0);
  if (size > MAX_PASTED_BYTES) return [{ name, skipped: 'pasted-too-large', size }];
  if (!bytes) return [];
  if (size === 0) return [{ name, skipped: 'empty' }];
  // A copy: the page's memory is not ours to keep.
  const content = { kind: 'bytes', bytes: Buffer.from(bytes) } as const;
  return [{ name, size, type: typeForName(name), content }];
}
