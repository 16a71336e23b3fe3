import type { ApiRequestBody } from '@common/requests/records';

/** What a call sends: fields that go as JSON, or a form with files. */
export type ApiData = object | FormData | null;

export async function requestBodyOf(data: ApiData | undefined): Promise<ApiRequestBody> {
  if (!data) return { kind: 'none' };
  if (!(data instanceof FormData)) return { kind: 'json', text: JSON.stringify(data) };
  const form = { kind: 'form' as const, fields: [], files: [] } satisfies ApiRequestBody;
  return addParts(form, data);
}

async function addParts(
  form: Extract<ApiRequestBody, { kind: 'form' }>,
  data: FormData,
): Promise<ApiRequestBody> {
  for (const [name, value] of data) {
    if (typeof value === 'string') {
      form.fields.push({ name, value });
      continue;
    }
    form.files.push({
      name,
      filename: value.name || 'file',
      type: value.type || 'application/octet-stream',
      data: new Uint8Array(await value.arrayBuffer()),
    });
  }
  return form;
}
