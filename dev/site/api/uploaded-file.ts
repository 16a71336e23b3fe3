import type { SiteRequest } from '../routes';
import type { Content } from '../world/contents';

export interface UploadedFile {
  name: string;
  contentType: string;
  content: Content;
  description: string;
}

/** The part `file` of a form, with the description beside it. */
export async function uploadedFile({
  world,
  headers,
  body,
}: SiteRequest): Promise<UploadedFile | undefined> {
  const contentType = headers['content-type'] ?? '';
  if (!contentType.startsWith('multipart/form-data')) return undefined;
  const form = await new Response(new Uint8Array(body), {
    headers: { 'Content-Type': contentType },
  }).formData();
  const file = form.get('file');
  if (!(file instanceof File)) return undefined;
  const description = form.get('description');
  return {
    name: file.name,
    contentType: file.type || 'application/octet-stream',
    content: world.contents.add(Buffer.from(await file.arrayBuffer())),
    description: typeof description === 'string' ? description : '',
  };
}
