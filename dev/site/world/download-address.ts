import type { FileRecord, Installation } from './records';

/** Where the bytes of one version of a file are fetched, with the session's cookie. */
export function downloadAddress(
  installation: Installation,
  file: FileRecord,
  version: number,
): string {
  return `https://${installation.host}/files/${file.id}/versions/${version}/download`;
}
