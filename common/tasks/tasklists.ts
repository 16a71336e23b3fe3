import type { ServiceId } from '../service/ids';
import { isRecord } from '../values/is-record';

/** A task list of a project, field names as the service spells them. */
export interface Tasklist {
  id: ServiceId;
  name: string;
  projectId: number;
  status: string;
  complete: boolean;
  'uncompleted-count': number;
}

/** The rows that the service gave for a project; one without an id can't be chosen. */
export function readTasklists(rows: readonly unknown[], projectId: ServiceId): Tasklist[] {
  return rows.flatMap((row) => {
    if (!isRecord(row) || (typeof row.id !== 'number' && typeof row.id !== 'string')) return [];
    return {
      id: row.id,
      name: String(row.name ?? ''),
      projectId: Math.trunc(Number(row.projectId || projectId)),
      status: String(row.status || 'active'),
      complete: row.complete === true,
      'uncompleted-count': Number(row['uncompleted-count']) || 0,
    };
  });
}
