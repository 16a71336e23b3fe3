import { deflateSync } from 'node:zlib';
import { describe, expect, it } from 'vitest';
import { nativeImage } from './index';
import { decodePng } from './png';

/** Blue, green, red, alpha: a red, a half-clear green, a blue and a clear pixel. */
const bitmap = Buffer.from([0, 0, 255, 255, 0, 128, 0, 128, 255, 0, 0, 255, 0, 0, 0, 0]);

function pngChunk(type: string, data: number[] | Buffer): Buffer {
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  return Buffer.concat([length, Buffer.from(type), Buffer.from(data), Buffer.alloc(4)]);
}

function png(header: number[], rows: number[], ...others: Buffer[]): Buffer {
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    pngChunk('IHDR', header),
    ...others,
    pngChunk('IDAT', deflateSync(Buffer.from(rows))),
  ]);
}

describe('nativeImage', () => {
  it('keeps pixels over a PNG file and a data address', () => {
    const image = nativeImage.createFromBitmap(bitmap, { width: 2, height: 2 });
    const again = nativeImage.createFromDataURL(image.toDataURL());
    expect(again.getSize()).toEqual({ width: 2, height: 2 });
    expect(again.toBitmap()).toEqual(bitmap);
  });

  it('reads palettes, sixteen colours to a byte pair, and row filters', () => {
    const palette = pngChunk('PLTE', [10, 20, 30, 200, 100, 50]);
    const small = decodePng(png([0, 0, 0, 3, 0, 0, 0, 1, 1, 3, 0, 0, 0], [0, 0b01000000], palette));
    expect([...(small?.data ?? [])]).toEqual([10, 20, 30, 255, 200, 100, 50, 255, 10, 20, 30, 255]);
    // Row one adds to its left neighbour, row two to the pixel above.
    const filtered = decodePng(
      png([0, 0, 0, 2, 0, 0, 0, 2, 8, 0, 0, 0, 0], [1, 100, 5, 2, 1, 250]),
    );
    expect([...(filtered?.data ?? [])].filter((_, at) => at % 4 === 0)).toEqual([
      100, 105, 101, 99,
    ]);
  });

  it('keeps the proportions when one side is given, and lends no colour from clear pixels', () => {
    const wide = nativeImage.createFromBitmap(Buffer.concat([bitmap, bitmap]), {
      width: 4,
      height: 2,
    });
    expect(wide.resize({ width: 2 }).getSize()).toEqual({ width: 2, height: 1 });
    const halfClear = Buffer.from([0, 0, 255, 255, 0, 0, 0, 0]);
    const one = nativeImage
      .createFromBitmap(halfClear, { width: 2, height: 1 })
      .resize({ width: 1, height: 1 });
    expect([...one.toBitmap()]).toEqual([0, 0, 128, 128]);
  });

  it.each(['', 'data:image/png;base64,AAAA', 'data:text/plain,hello'])(
    'is empty for %j',
    (address) => {
      expect(nativeImage.createFromDataURL(address).isEmpty()).toBe(true);
    },
  );
});
