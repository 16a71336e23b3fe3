import { deflateSync, inflateSync } from 'node:zlib';

/** Pixels as red, green, blue, alpha, not multiplied by alpha. */
export interface Pixels {
  width: number;
  height: number;
  data: Buffer;
}

const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

const channelsOf: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };

export const isPng = (file: Buffer): boolean => file.subarray(0, 8).equals(signature);

/** Remainders of every byte. Node's own `crc32` came after the oldest Node that runs this. */
const crc32Table = Array.from({ length: 256 }, (_, byte) => {
  let value = byte;
  for (let bit = 0; bit < 8; bit += 1) {
    value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  }
  return value >>> 0;
});

function crc32(bytes: Buffer): number {
  let crc = 0xffffffff;
  for (const byte of bytes) crc = (crc >>> 8) ^ (crc32Table[(crc ^ byte) & 0xff] ?? 0);
  return (crc ^ 0xffffffff) >>> 0;
}

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)]);
}

export function encodePng({ width, height, data }: Pixels): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 6], 8);
  const rows = Buffer.alloc(height * (width * 4 + 1));
  for (let y = 0; y < height; y += 1) {
    data.copy(rows, y * (width * 4 + 1) + 1, y * width * 4, (y + 1) * width * 4);
  }
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

interface Header {
  width: number;
  height: number;
  depth: number;
  colorType: number;
}

function paeth(left: number, above: number, aboveLeft: number): number {
  const estimate = left + above - aboveLeft;
  const toLeft = Math.abs(estimate - left);
  const toAbove = Math.abs(estimate - above);
  const toAboveLeft = Math.abs(estimate - aboveLeft);
  if (toLeft <= toAbove && toLeft <= toAboveLeft) return left;
  return toAbove <= toAboveLeft ? above : aboveLeft;
}

/** Undoes the filter of each row; answers the rows' bytes without their filter marks. */
function unfilter(raw: Buffer, rowLength: number, rows: number, step: number): Buffer {
  const out = Buffer.alloc(rowLength * rows);
  for (let row = 0; row < rows; row += 1) {
    const filter = raw[row * (rowLength + 1)];
    for (let column = 0; column < rowLength; column += 1) {
      const at = row * rowLength + column;
      const left = column >= step ? (out[at - step] ?? 0) : 0;
      const above = row > 0 ? (out[at - rowLength] ?? 0) : 0;
      const aboveLeft = row > 0 && column >= step ? (out[at - rowLength - step] ?? 0) : 0;
      const value = raw[row * (rowLength + 1) + 1 + column] ?? 0;
      const guess =
        filter === 1
          ? left
          : filter === 2
            ? above
            : filter === 3
              ? (left + above) >> 1
              : filter === 4
                ? paeth(left, above, aboveLeft)
                : 0;
      out[at] = (value + guess) & 0xff;
    }
  }
  return out;
}

function readSample(row: Buffer, index: number, depth: number): number {
  if (depth === 8) return row[index] ?? 0;
  if (depth === 16) return row[index * 2] ?? 0;
  const bit = index * depth;
  return ((row[bit >> 3] ?? 0) >> (8 - depth - (bit & 7))) & ((1 << depth) - 1);
}

/** Undefined for what is no PNG, is damaged, or is interlaced. */
export function decodePng(file: Buffer): Pixels | undefined {
  if (!isPng(file)) return undefined;
  let header: Header | undefined;
  let palette: Buffer = Buffer.alloc(0);
  let transparency: Buffer = Buffer.alloc(0);
  const compressed: Buffer[] = [];
  for (let at = 8; at + 8 <= file.length;) {
    const length = file.readUInt32BE(at);
    const type = file.toString('latin1', at + 4, at + 8);
    const data = file.subarray(at + 8, at + 8 + length);
    if (type === 'IHDR') {
      if (data[12] !== 0) return undefined;
      header = {
        width: data.readUInt32BE(0),
        height: data.readUInt32BE(4),
        depth: data[8] ?? 0,
        colorType: data[9] ?? 0,
      };
    }
    if (type === 'PLTE') palette = data;
    if (type === 'tRNS') transparency = data;
    if (type === 'IDAT') compressed.push(data);
    at += length + 12;
  }
  const channels = header && channelsOf[header.colorType];
  if (!header || !channels) return undefined;
  const { width, height, depth, colorType } = header;
  const rowLength = Math.ceil((width * channels * depth) / 8);
  let raw: Buffer;
  try {
    raw = inflateSync(Buffer.concat(compressed));
  } catch {
    return undefined;
  }
  if (raw.length < (rowLength + 1) * height) return undefined;
  const bytes = unfilter(raw, rowLength, height, Math.max(1, (channels * depth) >> 3));

  const data = Buffer.alloc(width * height * 4);
  const largest = depth >= 8 ? 255 : (1 << depth) - 1;
  for (let y = 0; y < height; y += 1) {
    const row = bytes.subarray(y * rowLength, (y + 1) * rowLength);
    for (let x = 0; x < width; x += 1) {
      const sample = (channel: number): number => readSample(row, x * channels + channel, depth);
      const first = sample(0);
      let pixel: number[];
      if (colorType === 3) {
        pixel = [...palette.subarray(first * 3, first * 3 + 3), transparency[first] ?? 255];
      } else if (channels <= 2) {
        const gray = Math.round((first * 255) / largest);
        pixel = [gray, gray, gray, channels === 2 ? sample(1) : 255];
      } else {
        pixel = [first, sample(1), sample(2), channels === 4 ? sample(3) : 255];
      }
      data.set(pixel, (y * width + x) * 4);
    }
  }
  return { width, height, data };
}
