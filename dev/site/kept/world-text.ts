import { goOnWithMeetings } from '../seed/meetings';
import { emptyInstallation } from '../seed/installation';
import type { Installation, PendingFile, Session } from '../world/records';
import { Table, type WrittenTable } from '../world/table';
import type { World } from '../world/world';

/** Raise it when records of earlier runs lack what the site has come to need. */
const FORMAT = 2;

type WrittenInstallation = {
  [Key in keyof Installation]: Installation[Key] extends Table<infer Row>
    ? WrittenTable<Row> | undefined
    : Installation[Key];
};

interface WrittenWorld {
  format: number;
  sessions: Session[];
  pendingFiles: PendingFile[];
  installations: WrittenInstallation[];
}

/** Everything that a later run has to know, without the bytes of files. */
export function worldText({ signIns, pendingFiles, installations }: World): string {
  return JSON.stringify({
    format: FORMAT,
    sessions: signIns.currentSessions(),
    pendingFiles: [...pendingFiles.values()],
    installations,
  });
}

/**
 * The world goes on as it was written down. Records of an older form are given up for new ones;
 * who is signed in stays so, and ids go on.
 */
export function takeUpWorld(world: World, text: string): void {
  const written = JSON.parse(text) as WrittenWorld;
  world.installations = written.installations.map(installationOf);
  if (written.format !== FORMAT) world.reset();
  else for (const pending of written.pendingFiles) world.pendingFiles.set(pending.ref, pending);
  for (const site of world.installations) goOnWithMeetings(site, world.now());
  world.signIns.takeUpSessions(written.sessions);
}

/** Installations out of their JSON. */
export function installationsOf(text: string): Installation[] {
  return (JSON.parse(text) as WrittenInstallation[]).map(installationOf);
}

/** Tables and settings that came later begin as they do on a site without any data. */
function installationOf(written: WrittenInstallation): Installation {
  const blank = emptyInstallation(written);
  const tables = Object.entries(blank).flatMap(([name, table]) => {
    if (!(table instanceof Table)) return [];
    const rows = written[name as keyof Installation] as WrittenTable<{ id: number }> | undefined;
    return [[name, rows ? Table.from(rows) : table]];
  });
  const settings = { ...blank.settings, ...written.settings };
  // Every table of the written form has just been replaced by a true one.
  return { ...blank, ...written, settings, ...Object.fromEntries(tables) } as Installation;
}
