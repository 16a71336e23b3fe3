import { nativeImage, type Session } from 'electron';
import { expect, it } from 'vitest';
import { fetchAvatarImage } from './notification-icons';

const PICTURE = nativeImage
  .createFromBitmap(Buffer.alloc(4 * 4 * 4, 255), { width: 4, height: 4 })
  .toPNG();

it.each([
  ['a picture', true, new Response(new Uint8Array(PICTURE))],
  ['another kind of file', false, new Response('<svg/>')],
  ['a refusal', false, new Response(new Uint8Array(PICTURE), { status: 403 })],
  ['far too much', false, new Response(new Uint8Array(50_000_000).fill(1))],
])("takes %s for a sender's picture: %s", async (_name, isPicture, answer) => {
  const session = { fetch: async () => answer } as unknown as Session;
  expect((await fetchAvatarImage(session, 'https://site.example/a')) !== null).toBe(isPicture);
});

it('goes without a picture that never comes', async () => {
  const session = { fetch: () => Promise.reject(new Error('No answer in time')) };
  expect(await fetchAvatarImage(session as unknown as Session, 'https://a/')).toBeNull();
});
