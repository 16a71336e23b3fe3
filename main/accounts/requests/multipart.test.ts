import { expect, it } from 'vitest';
import { buildMultipartBody } from './multipart';

it('writes fields and files in their order, and lets no name begin a line of its own', async () => {
  const { buffer, contentType } = buildMultipartBody({
    fields: [{ name: 'note', value: 'two\r\nlines' }],
    files: [
      {
        name: 'file\r\nX-Evil: 1',
        filename: 'a"b\r\n\r\n.png',
        type: 'image/png\r\nX-Evil: 1',
        data: new Uint8Array([0, 255, 13, 10]),
      },
      { name: 'file', filename: '', type: '', data: new Uint8Array() },
    ],
  });
  const form = await new Response(new Uint8Array(buffer), {
    headers: { 'Content-Type': contentType },
  }).formData();
  const files = [...form.values()].filter((value) => typeof value !== 'string');
  expect(form.get('note')).toBe('two\r\nlines');
  expect(files.map(({ name, type }) => [name, type])).toEqual([
    ['ab.png', 'image/pngx-evil: 1'],
    ['file', 'application/octet-stream'],
  ]);
  expect([...new Uint8Array((await files[0]?.arrayBuffer()) ?? [])]).toEqual([0, 255, 13, 10]);
});
