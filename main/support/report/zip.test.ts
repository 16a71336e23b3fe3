import { expect, it } from 'vitest';
import { createZip, readZip } from './zip';

it('gives back what it packed', async () => {
  const archive = await createZip([
    { name: '\\logs\\a.log', data: 'Grüße '.repeat(1000) },
    { name: 'empty.txt', data: '' },
  ]);
  const files = readZip(archive);
  expect([...files].map(([name, data]) => [name, data.toString()])).toEqual([
    ['logs/a.log', 'Grüße '.repeat(1000)],
    ['empty.txt', ''],
  ]);
  expect(archive.length).toBeLessThan(400);
});

it('stamps the time as archives have it', async () => {
  const stampOf = async (date: Date) => {
    const archive = await createZip([{ name: 'a', data: '' }], date);
    return [archive.readUInt16LE(10), archive.readUInt16LE(12)];
  };
  expect(await stampOf(new Date(2027, 1, 3, 9, 5, 31))).toEqual([
    9 * 2048 + 5 * 32 + 15,
    47 * 512 + 2 * 32 + 3,
  ]);
  expect(await stampOf(new Date(1975, 1, 3))).toEqual([0, 2 * 32 + 3]);
});

it('notices a damaged file', async () => {
  const archive = await createZip([{ name: 'a.txt', data: 'some words to pack' }]);
  archive.writeUInt8(archive.readUInt8(37) ^ 0xff, 37);
  expect(() => readZip(archive)).toThrow('crc mismatch for a.txt');
  expect(() => readZip(Buffer.from('words'))).toThrow('not a zip');
});
