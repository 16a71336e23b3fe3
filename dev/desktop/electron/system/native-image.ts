import { readFileSync } from 'node:fs';
import { cropPixels, fromBitmap, resizePixels, toBitmap } from './pixels';
import { decodePng, encodePng } from './png';
import type { Pixels } from './png';

/** A JPEG file is kept as it came: its size is known, its pixels aren't. */
interface Photo {
  width: number;
  height: number;
  file: Buffer;
}

function readPhoto(file: Buffer): Photo | undefined {
  if (file.readUInt16BE(0) !== 0xffd8) return undefined;
  for (let at = 2; at + 9 < file.length;) {
    const marker = file.readUInt16BE(at);
    // The frame headers, without the three marks between them that mean other tables.
    if (marker >= 0xffc0 && marker <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marker)) {
      return { height: file.readUInt16BE(at + 5), width: file.readUInt16BE(at + 7), file };
    }
    at += 2 + file.readUInt16BE(at + 2);
  }
  return undefined;
}

const empty: Pixels = { width: 0, height: 0, data: Buffer.alloc(0) };

class DesktopImage implements Electron.NativeImage {
  isMacTemplateImage = false;

  constructor(
    private readonly content: Pixels | Photo,
    private readonly scaleFactor = 1,
  ) {}

  private pixels(): Pixels {
    if ('data' in this.content) return this.content;
    throw new Error("This desktop doesn't know the pixels of JPEG images");
  }

  isEmpty(): boolean {
    return this.content.width === 0 || this.content.height === 0;
  }

  getSize(): Electron.Size {
    return {
      width: Math.round(this.content.width / this.scaleFactor),
      height: Math.round(this.content.height / this.scaleFactor),
    };
  }

  getAspectRatio(): number {
    return this.isEmpty() ? 1 : this.content.width / this.content.height;
  }

  getScaleFactors(): number[] {
    return this.isEmpty() ? [] : [this.scaleFactor];
  }

  resize({ width, height }: Electron.ResizeOptions): DesktopImage {
    if (this.isEmpty()) return this;
    const ratio = this.getAspectRatio();
    const size = this.getSize();
    const newWidth = width ?? (height === undefined ? size.width : height * ratio);
    const newHeight = height ?? (width === undefined ? size.height : width / ratio);
    return new DesktopImage(
      resizePixels(
        this.pixels(),
        Math.max(1, Math.round(newWidth)),
        Math.max(1, Math.round(newHeight)),
      ),
    );
  }

  crop(rect: Electron.Rectangle): DesktopImage {
    return new DesktopImage(cropPixels(this.pixels(), rect));
  }

  toPNG(): Buffer {
    return this.isEmpty() ? Buffer.alloc(0) : encodePng(this.pixels());
  }

  toBitmap(): Buffer {
    return toBitmap(this.pixels());
  }

  toDataURL(): string {
    if ('file' in this.content)
      return `data:image/jpeg;base64,${this.content.file.toString('base64')}`;
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }

  toJPEG(): Buffer {
    if ('file' in this.content) return this.content.file;
    throw new Error("This desktop can't write JPEG images");
  }

  setTemplateImage(template: boolean): void {
    this.isMacTemplateImage = template;
  }

  isTemplateImage(): boolean {
    return this.isMacTemplateImage;
  }

  addRepresentation(): void {
    // One resolution is enough for a desktop that scales pictures itself.
  }

  getBitmap(): Buffer {
    return this.toBitmap();
  }

  getNativeHandle(): Buffer {
    throw new Error('Images of this desktop have no native handle');
  }
}

function createFromBuffer(
  file: Buffer,
  options: Electron.CreateFromBufferOptions = {},
): DesktopImage {
  const image = decodePng(file) ?? (file.length > 4 ? readPhoto(file) : undefined);
  if (image) return new DesktopImage(image, options.scaleFactor);
  const { width = 0, height = 0 } = options;
  const isBitmap = width > 0 && height > 0 && file.length === width * height * 4;
  return new DesktopImage(isBitmap ? fromBitmap(file, width, height) : empty);
}

export const nativeImage = {
  createEmpty: (): DesktopImage => new DesktopImage(empty),
  createFromBuffer,

  createFromBitmap(
    bitmap: Buffer,
    { width, height }: Electron.CreateFromBitmapOptions,
  ): DesktopImage {
    if (bitmap.length !== width * height * 4) throw new Error('invalid buffer size');
    return new DesktopImage(fromBitmap(bitmap, width, height));
  },

  createFromDataURL(address: string): DesktopImage {
    const [, base64, data] = /^data:[^,]*?(;base64)?,(.*)$/s.exec(address) ?? [];
    if (data === undefined) return new DesktopImage(empty);
    return createFromBuffer(
      base64 ? Buffer.from(data, 'base64') : Buffer.from(decodeURIComponent(data), 'latin1'),
    );
  },

  /** An unreadable file gives an empty image, as in Electron. */
  createFromPath(file: string): DesktopImage {
    try {
      return createFromBuffer(readFileSync(file));
    } catch {
      return new DesktopImage(empty);
    }
  },
};

/** The picture as the view and the driver get it: a data address, or the path when it can't be read. */
export function imageAddress(image: Electron.NativeImage | string): string | null {
  const picture = typeof image === 'string' ? nativeImage.createFromPath(image) : image;
  if (!picture.isEmpty()) return picture.toDataURL();
  return typeof image === 'string' ? image : null;
}
