import type { Pixels } from './png';

/**
 * Averages the source pixels that each target pixel covers, weighted by alpha so that clear pixels
 * lend no colour. Enlarging repeats the nearest pixel.
 */
export function resizePixels(source: Pixels, width: number, height: number): Pixels {
  const data = Buffer.alloc(width * height * 4);
  for (let y = 0; y < height; y += 1) {
    const top = Math.floor((y * source.height) / height);
    const bottom = Math.max(top + 1, Math.ceil(((y + 1) * source.height) / height));
    for (let x = 0; x < width; x += 1) {
      const left = Math.floor((x * source.width) / width);
      const right = Math.max(left + 1, Math.ceil(((x + 1) * source.width) / width));
      const sum = [0, 0, 0];
      let alphas = 0;
      for (let row = top; row < bottom; row += 1) {
        for (let column = left; column < right; column += 1) {
          const at = (row * source.width + column) * 4;
          const alpha = source.data[at + 3] ?? 0;
          alphas += alpha;
          for (const channel of [0, 1, 2]) {
            sum[channel] = (sum[channel] ?? 0) + (source.data[at + channel] ?? 0) * alpha;
          }
        }
      }
      const colours = sum.map((value) => (alphas > 0 ? Math.round(value / alphas) : 0));
      const alpha = Math.round(alphas / ((bottom - top) * (right - left)));
      data.set([...colours, alpha], (y * width + x) * 4);
    }
  }
  return { width, height, data };
}

export function cropPixels(source: Pixels, area: Electron.Rectangle): Pixels {
  const x = Math.max(0, area.x);
  const y = Math.max(0, area.y);
  const width = Math.max(0, Math.min(area.x + area.width, source.width) - x);
  const height = Math.max(0, Math.min(area.y + area.height, source.height) - y);
  const rows = Array.from({ length: height }, (_, row) => {
    const start = ((y + row) * source.width + x) * 4;
    return source.data.subarray(start, start + width * 4);
  });
  return { width, height, data: Buffer.concat(rows) };
}

/** Bitmaps hold blue, green, red, alpha, with the colours multiplied by alpha. */
export function toBitmap({ data }: Pixels): Buffer {
  const bitmap = Buffer.alloc(data.length);
  for (let at = 0; at < data.length; at += 4) {
    const alpha = data[at + 3] ?? 0;
    const times = (channel: number): number =>
      Math.round(((data[at + channel] ?? 0) * alpha) / 255);
    bitmap.set([times(2), times(1), times(0), alpha], at);
  }
  return bitmap;
}

export function fromBitmap(bitmap: Buffer, width: number, height: number): Pixels {
  const data = Buffer.alloc(width * height * 4);
  for (let at = 0; at < data.length; at += 4) {
    const alpha = bitmap[at + 3] ?? 0;
    const divided = (channel: number): number =>
      alpha > 0 ? Math.min(255, Math.round(((bitmap[at + channel] ?? 0) * 255) / alpha)) : 0;
    data.set([divided(2), divided(1), divided(0), alpha], at);
  }
  return { width, height, data };
}
