import { existsSync } from 'node:fs';
import path from 'node:path';

const SAVED_NOTE = /^notepad-(\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d)\.md$/;

/** "YYYY-MM-DDTHH-MM-SS" in UTC. */
export function stampOf(time: Date): string {
  return time.toISOString().slice(0, 19).replaceAll(':', '-');
}

/** The time in a saved note's name, "YYYY-MM-DDTHH:MM:SS"; empty for any other name. */
export function timestampIn(fileName: string): string {
  const [day, time] = SAVED_NOTE.exec(fileName)?.[1]?.split('T') ?? [];
  return day && time ? `${day}T${time.replaceAll('-', ':')}` : '';
}

/** Where a note of that time is filed: by its local day. */
export function archiveFolderFor(accountFolder: string, time: Date): string {
  const twoDigits = (value: number): string => String(value).padStart(2, '0');
  const day = [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(twoDigits);
  return path.join(accountFolder, 'archives', ...day);
}

export function archivePathFor(accountFolder: string, time: Date, ending = ''): string {
  return path.join(archiveFolderFor(accountFolder, time), `notepad-${stampOf(time)}${ending}.md`);
}

export function sidecarOf(savedNote: string): string {
  return savedNote.replace(/\.md$/, '.json');
}

/**
 * The path, or the next free name: saved notes go on a second at a time, others get a number. With a
 * sidecar, its name has to be free too.
 */
export function uniqueArchivePath(wanted: string, sidecarExtension?: string): string {
  const { dir, name, ext } = path.parse(wanted);
  const timestamp = timestampIn(`${name}${ext}`);
  const isFree = (base: string): boolean =>
    !existsSync(path.join(dir, `${base}${ext}`)) &&
    !(sidecarExtension && existsSync(path.join(dir, `${base}${sidecarExtension}`)));

  let free = name;
  for (let step = 1; !isFree(free); step += 1) {
    const later = new Date(Date.parse(`${timestamp}Z`) + step * 1000);
    free = timestamp ? `notepad-${stampOf(later)}` : `${name}-${step}`;
  }
  return path.join(dir, `${free}${ext}`);
}
