import { isSameId, type ServiceId } from '../service/ids';
import { foldText } from '../values/fold-text';
import { isRecord } from '../values/is-record';
import { hexColour } from '../values/hex-colour';

export interface TaskTag {
  id: number;
  name: string;
  color: string | null;
  /** 0 for a tag of the whole site. */
  projectId: number;
}

/** The most that a task takes. */
export const MAX_TAGS = 20;

const isWholeAboveZero = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) > 0;

/** A tag as the service gives it; null for a row without a usable id. */
export function normalizeTag(row: unknown): TaskTag | null {
  if (!isRecord(row)) return null;
  const [id, projectId] = [Number(row.id), Number(row.projectId)];
  if (!isWholeAboveZero(id)) return null;
  return {
    id,
    name: typeof row.name === 'string' ? row.name : `Tag ${id}`,
    color: hexColour(row.color),
    projectId: isWholeAboveZero(projectId) ? projectId : 0,
  };
}

/** Those that a task of the project can keep. */
export function tagsForProject(tags: readonly TaskTag[], projectId: unknown): TaskTag[] {
  return tags.filter((tag) => tag.projectId === 0 || isSameId(tag.projectId, projectId));
}

/** A chosen tag goes, another one comes last; a full list takes none. */
export function toggleTag(chosen: readonly TaskTag[], tag: TaskTag): TaskTag[] {
  const others = chosen.filter(({ id }) => id !== tag.id);
  if (others.length < chosen.length || chosen.length >= MAX_TAGS) return others;
  return [...others, tag];
}

/** What a picker lists: the chosen tags that hold the text, then what the service offers besides. */
export function listedTags(
  chosen: readonly TaskTag[],
  offered: readonly TaskTag[],
  searchText: string,
): TaskTag[] {
  const wanted = foldText(searchText.trim());
  const chosenIds = new Set(chosen.map(({ id }) => id));
  return [
    ...chosen.filter(({ name }) => foldText(name).includes(wanted)),
    ...offered.filter(({ id }) => !chosenIds.has(id)),
  ];
}

/** Below the account's API endpoint. */
export const TAGS_PATH = '/projects/api/v3/tags.json';

/** The tags of the site and of a project, those used last coming first. */
export function tagsQuery(
  projectId: ServiceId | null,
  searchText: string,
  pageSize = 50,
): Record<string, string> {
  const searchTerm = searchText.trim();
  return {
    projectIds: Number(projectId) ? `0,${projectId}` : '0',
    orderBy: 'projectdatelastused',
    orderMode: 'desc',
    pageSize: `${pageSize}`,
    page: '1',
    ...(searchTerm && { searchTerm }),
  };
}

export function readTags(answer: { tags?: unknown } | null): TaskTag[] {
  const rows: unknown[] = Array.isArray(answer?.tags) ? answer.tags : [];
  return rows.map(normalizeTag).filter((tag) => tag !== null);
}
