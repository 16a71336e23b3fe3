import { createTestBridge } from '@shared/testing/bridge';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { isOfficeContent, leavesPictures } from './accepted-images';
import { pendingImageUploads, withoutLostImages, withoutPreviewImages } from './image-uploads';
import { uploadInlineImage } from './upload-inline-image';

const png = new File(['dot'], 'dot.png', { type: 'image/png' });

function answerWith(body: string, status = 200) {
  const { desktop } = createTestBridge({
    apiRequest: async () => ({
      status,
      statusText: 'Answer',
      headers: { 'content-type': 'application/json' },
      body,
    }),
  });
  return desktop.apiRequest;
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

it.each([
  ['{"location":"/a","url":"/b"}', '/a'],
  ['{"location":"","link":"/b","url":"/c"}', '/b'],
  ['{"file":{"downloadURL":"/d"},"url":"/c"}', '/d'],
])('finds the address of an uploaded image in %s', async (reply, address) => {
  const request = answerWith(reply);
  expect(await uploadInlineImage(png)).toBe(address);
  expect(request.mock.calls[0]?.[0]).toMatchObject({
    method: 'POST',
    body: { kind: 'form', files: [{ name: 'file', filename: 'dot.png', type: 'image/png' }] },
  });
});

it.each([
  ['{}', 200, 'Failed to upload image: Failed to get file URL from upload response'],
  ['no JSON', 200, 'Failed to upload image: Failed to get file URL from upload response'],
  ['', 500, 'Failed to upload image: HTTP 500: Answer'],
])('fails when the answer is %j with %i', async (reply, status, reason) => {
  answerWith(reply, status);
  await expect(uploadInlineImage(png)).rejects.toThrow(reason);
});

it('sends no file of another kind', async () => {
  const request = answerWith('{"url":"/a"}');
  const file = new File([''], 'a.svg', { type: 'image/svg+xml' });
  await expect(uploadInlineImage(file)).rejects.toThrow(
    'Invalid image format. Accepted formats: image/jpeg, image/jpg, image/png, image/gif',
  );
  expect(request).not.toHaveBeenCalled();
});

it.each([
  ['', false],
  ['<img src="a.png">', false],
  ['\n<!-- copied --> <img src="a.png">\n', false],
  ['<p>Text</p>', true],
  ['<p class=MsoNormal><span><img src="file:///a.png"></span><o:p>&nbsp;</o:p></p>', false],
  ['<img src="a.png"> and text', true],
])('tells text with a picture from a picture alone: %j', (html, isOffice) => {
  const transfer = { getData: () => html } as unknown as DataTransfer;
  expect(isOfficeContent(transfer)).toBe(isOffice);
});

it.each([
  ['<p>Before <img src="file:///a.png" width="113"> after</p>', true],
  ['<p><img src="file:///bullet.gif" width="12"> Item</p>', false],
  ['<p><img src="https://x/a.png" width="113"> Shown</p>', false],
  ['<p><img src="file:///a.png" width="113"></p>', false],
])('knows the pictures that an office app keeps to itself: %j', (html, isLeft) => {
  const transfer = { getData: () => html } as unknown as DataTransfer;
  expect(leavesPictures(transfer)).toBe(isLeft);
});

it('takes out images whose upload nobody finishes any more', () => {
  pendingImageUploads.add('blob:x/running');
  const text = 'a ![b \\] c](blob:x/lost) d ![e](blob:x/running) ![f](https://x/g.png)';
  expect(withoutLostImages(text)).toBe('a  d ![e](blob:x/running) ![f](https://x/g.png)');
  expect(withoutPreviewImages(text), 'for a text that outlives the page').toBe(
    'a  d  ![f](https://x/g.png)',
  );
  pendingImageUploads.clear();
});
