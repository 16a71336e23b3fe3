import { randomBytes } from 'node:crypto';
import type { Content } from './contents';
import type { FileRecord, FileVersion, Installation, PendingFile, Person } from './records';
import type { World } from './world';

export class FileChanges {
  constructor(private readonly world: World) {}

  /** Announces an upload; its bytes arrive at the storage under the same reference. */
  announceUpload(person: Person, name: string, announcedSize: number): PendingFile {
    const pending: PendingFile = {
      ref: `tf_${randomBytes(12).toString('hex')}`,
      installationId: person.installationId,
      userId: person.id,
      name,
      announcedSize,
    };
    this.world.pendingFiles.set(pending.ref, pending);
    return pending;
  }

  /** Hands uploaded bytes over, once. Undefined while nothing has arrived under the reference. */
  takeUpload(
    person: Person,
    ref: string,
  ): { name: string; content: Content; contentType: string } | undefined {
    const pending = this.world.pendingFiles.get(ref);
    if (!pending?.content || pending.installationId !== person.installationId) return undefined;
    this.world.pendingFiles.delete(ref);
    const { name, content, contentType = 'application/octet-stream' } = pending;
    return { name, content, contentType };
  }

  create(
    installation: Installation,
    person: Person,
    fields: Pick<FileRecord, 'projectId' | 'name' | 'contentType'> & {
      description?: string;
      content: Content;
    },
  ): FileRecord {
    const { content, description = '', ...rest } = fields;
    const file = installation.files.add({
      ...rest,
      description,
      categoryId: 0,
      status: 'active',
      versions: [this.versionOf(1, person, content, description)],
      isExternal: false,
      updatedAt: this.world.now().toISOString(),
    });
    takeStorage(installation, content);
    this.announce(installation, file, 'added', person);
    return file;
  }

  addVersion(
    installation: Installation,
    file: FileRecord,
    person: Person,
    fields: { content: Content; description?: string },
  ): FileVersion {
    const number = (file.versions.at(-1)?.number ?? 0) + 1;
    const version = this.versionOf(number, person, fields.content, fields.description ?? '');
    file.versions.push(version);
    takeStorage(installation, fields.content);
    this.touch(installation, file, 'edited', person);
    return version;
  }

  lock(installation: Installation, file: FileRecord, person: Person): void {
    file.lockedById = person.id;
    file.lockedAt = this.world.now().toISOString();
    this.touch(installation, file, 'locked', person);
  }

  unlock(installation: Installation, file: FileRecord, person: Person): void {
    file.lockedById = undefined;
    file.lockedAt = undefined;
    this.touch(installation, file, 'unlocked', person);
  }

  remove(installation: Installation, file: FileRecord, person: Person): void {
    file.status = 'deleted';
    this.touch(installation, file, 'deleted', person);
  }

  private versionOf(
    number: number,
    person: Person,
    content: Content,
    description: string,
  ): FileVersion {
    return {
      number,
      size: content.size,
      uploadedById: person.id,
      uploadedAt: this.world.now().toISOString(),
      description,
      content: content.name,
    };
  }

  private touch(
    installation: Installation,
    file: FileRecord,
    actionType: string,
    person: Person,
  ): void {
    file.updatedAt = this.world.now().toISOString();
    this.announce(installation, file, actionType, person);
  }

  private announce(
    installation: Installation,
    file: FileRecord,
    actionType: string,
    person: Person,
  ): void {
    this.world.announce({
      installation,
      itemType: 'file',
      actionType,
      itemId: file.id,
      userId: person.id,
    });
  }
}

function takeStorage({ settings }: Installation, { size }: Content): void {
  settings.storageLeftBytes = Math.max(0, settings.storageLeftBytes - size);
}
