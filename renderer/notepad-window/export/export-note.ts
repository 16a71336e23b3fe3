import type { NotepadLinkedResource } from '@common/notepad/records';
import type { ServiceId } from '@common/service/ids';
import type { apiClient } from '@shared/api/api-client';

type Client = ReturnType<typeof apiClient.forAccount>;

export type ExportType = NotepadLinkedResource['type'];

export interface ExportTarget {
  projectId: number;
  projectName: string;
  resourceName: string;
}

/** The note in the forms that the service takes. */
export interface NoteContent {
  html: string;
  markdown: string;
  plainText: string;
}

const DESCRIPTION_LENGTH = 200;

/** Answers the id of the new notebook or file; 0 when the service didn't say it. */
export async function createExport(
  client: Client,
  type: ExportType,
  { projectId, resourceName }: ExportTarget,
  note: NoteContent,
): Promise<number> {
  const description = note.plainText.slice(0, DESCRIPTION_LENGTH);
  if (type === 'notebook') {
    const notebook = { name: resourceName, description, content: note.html, categoryId: 0 };
    const { id } = await client.post(`/projects/${projectId}/notebooks.json`, { notebook });
    return id;
  }
  const form = formWith(note, `${resourceName}.md`);
  form.append('description', description);
  const { id } = await client.post(`/projects/${projectId}/files.json`, form);
  return id;
}

/** Replaces a notebook's content, or adds a version to a file. */
export async function exportAgain(
  client: Client,
  { type, id, name }: NotepadLinkedResource,
  note: NoteContent,
): Promise<void> {
  if (type === 'notebook') {
    await client.put(`/notebooks/${pathId(id)}.json`, { notebook: { content: note.html } });
  } else {
    const fileName = name ? `${name}.md` : 'notepad-export.md';
    await client.post(`/files/${pathId(id)}.json`, formWith(note, fileName));
  }
}

const pathId = (id: ServiceId): string => encodeURIComponent(String(id));

function formWith({ markdown }: NoteContent, fileName: string): FormData {
  const form = new FormData();
  form.append('file', new File([markdown], fileName, { type: 'text/markdown' }));
  return form;
}
