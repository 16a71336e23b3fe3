import { withAppIcon } from '@main/shared/notifications';
import { nativeImage, type NativeImage, type Session } from 'electron';

const ICON_SIZE = 128;
const AVATAR_TIMEOUT_MS = 3000;
const MAX_AVATAR_BYTES = 2 * 1024 * 1024;

let appIcon: string | undefined;

/**
 * The app's icon for notifications that pages show: a data address, or "system" where the system
 * adds it by itself.
 */
export function pageNotificationIcon(): string {
  appIcon ??= readAppIcon();
  return appIcon;
}

function readAppIcon(): string {
  const { icon } = withAppIcon();
  const image = icon ? nativeImage.createFromPath(icon) : nativeImage.createEmpty();
  return image.isEmpty() ? 'system' : toIconSize(image).toDataURL();
}

/** Null when there is no such picture, or none in time. */
export async function fetchAvatarImage(
  session: Session,
  address: string,
): Promise<NativeImage | null> {
  try {
    const signal = AbortSignal.timeout(AVATAR_TIMEOUT_MS);
    const { ok, body } = await session.fetch(address, { signal });
    const bytes = ok && body ? await readAtMost(MAX_AVATAR_BYTES, body) : Buffer.alloc(0);
    const image = nativeImage.createFromBuffer(bytes);
    return image.isEmpty() ? null : toIconSize(image);
  } catch {
    return null;
  }
}

async function readAtMost(limit: number, body: ReadableStream<Uint8Array>): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of body) {
    length += chunk.length;
    if (length > limit) throw new Error('The picture is too large');
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

const toIconSize = (image: NativeImage): NativeImage =>
  image.resize({ width: ICON_SIZE, height: ICON_SIZE, quality: 'good' });
