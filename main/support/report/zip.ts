import { promisify } from 'node:util';
import { crc32 as zlibCrc32, deflateRaw, inflateRawSync } from 'node:zlib';

export interface ZipMember {
  name: string;
  data: string | Uint8Array;
}

const SIGNATURES = { local: 0x04034b50, central: 0x02014b50, end: 0x06054b50 };
const VERSION = 20;
/** Names are UTF-8. */
const FLAGS = 0x0800;
const DEFLATE = 8;
const SIZES = { local: 30, central: 46, end: 22 };

const deflate = promisify(deflateRaw);

export const crc32 = (bytes: Uint8Array): number => zlibCrc32(bytes) >>> 0;

/** Time and date as archives have them, in local time and steps of two seconds. */
function dosStamp(date: Date): { time: number; day: number } {
  const year = Math.max(date.getFullYear(), 1980);
  return {
    time: date.getHours() * 2048 + date.getMinutes() * 32 + Math.floor(date.getSeconds() / 2),
    day: (year - 1980) * 512 + (date.getMonth() + 1) * 32 + date.getDate(),
  };
}

/** An archive of the files in their order, each compressed. */
export async function createZip(members: readonly ZipMember[], date = new Date()): Promise<Buffer> {
  const stamp = dosStamp(date);
  const local: Buffer[] = [];
  const central: Buffer[] = [];
  let offset = 0;
  for (const member of members) {
    const name = Buffer.from(member.name.replace(/\\/g, '/').replace(/^\/+/, ''));
    const data = Buffer.from(member.data);
    const packed = await deflate(data);

    /** What both headers say of the file, from its flags to the length of its name. */
    const describe = (header: Buffer, start: number) => {
      header.writeUInt16LE(FLAGS, start);
      header.writeUInt16LE(DEFLATE, start + 2);
      header.writeUInt16LE(stamp.time, start + 4);
      header.writeUInt16LE(stamp.day, start + 6);
      header.writeUInt32LE(crc32(data), start + 8);
      header.writeUInt32LE(packed.length, start + 12);
      header.writeUInt32LE(data.length, start + 16);
      header.writeUInt16LE(name.length, start + 20);
    };
    const localHeader = Buffer.alloc(SIZES.local);
    localHeader.writeUInt32LE(SIGNATURES.local, 0);
    localHeader.writeUInt16LE(VERSION, 4);
    describe(localHeader, 6);
    const centralHeader = Buffer.alloc(SIZES.central);
    centralHeader.writeUInt32LE(SIGNATURES.central, 0);
    centralHeader.writeUInt16LE(VERSION, 4);
    centralHeader.writeUInt16LE(VERSION, 6);
    describe(centralHeader, 8);
    centralHeader.writeUInt32LE(offset, 42);

    local.push(localHeader, name, packed);
    central.push(centralHeader, name);
    offset += SIZES.local + name.length + packed.length;
  }
  const directory = Buffer.concat(central);
  const end = Buffer.alloc(SIZES.end);
  end.writeUInt32LE(SIGNATURES.end, 0);
  end.writeUInt16LE(members.length, 8);
  end.writeUInt16LE(members.length, 10);
  end.writeUInt32LE(directory.length, 12);
  end.writeUInt32LE(offset, 16);
  return Buffer.concat([...local, directory, end]);
}

/** The files of an archive by name; fails when one is damaged. */
export function readZip(bytes: Uint8Array): Map<string, Buffer> {
  const archive = Buffer.from(bytes);
  const end = archive.lastIndexOf(Buffer.from([0x50, 0x4b, 0x05, 0x06]));
  if (end < 0) throw new Error('not a zip');
  const files = new Map<string, Buffer>();
  let at = archive.readUInt32LE(end + 16);
  for (let left = archive.readUInt16LE(end + 10); left > 0; left -= 1) {
    if (archive.readUInt32LE(at) !== SIGNATURES.central) throw new Error('bad central directory');
    const nameLength = archive.readUInt16LE(at + 28);
    const name = archive.toString('utf8', at + SIZES.central, at + SIZES.central + nameLength);
    const header = archive.readUInt32LE(at + 42);
    const start =
      header + SIZES.local + archive.readUInt16LE(header + 26) + archive.readUInt16LE(header + 28);
    const packed = archive.subarray(start, start + archive.readUInt32LE(at + 20));
    const data = unpack(packed, archive.readUInt16LE(at + 10));
    if (!data || crc32(data) !== archive.readUInt32LE(at + 16)) {
      throw new Error(`crc mismatch for ${name}`);
    }
    files.set(name, data);
    const rest = archive.readUInt16LE(at + 30) + archive.readUInt16LE(at + 32);
    at += SIZES.central + nameLength + rest;
  }
  return files;
}

/** Null for a damaged stream. */
function unpack(packed: Buffer, method: number): Buffer | null {
  if (method !== DEFLATE) return packed;
  try {
    return inflateRawSync(packed);
  } catch {
    return null;
  }
}
