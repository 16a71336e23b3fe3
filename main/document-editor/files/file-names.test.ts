import { expect, it } from 'vitest';
import { quarantineMark, zoneMark } from './download-mark';
import { editability, extensionOf, fileNameWithinPathLimit, safeFileName } from './file-names';

it.each([
  ['Report.DOCX ', 'docx'],
  ['archive.tar.gz', 'gz'],
  ['name.', ''],
  ['README', ''],
  ['.bashrc', ''],
  ['invoice.exe\u200b', 'exe'],
  ['invoice.exe. .', 'exe'],
  [undefined, ''],
])('finds the extension of %j', (name, extension) => {
  expect(extensionOf(name)).toBe(extension);
});

it('opens neither programs nor archives', () => {
  const names = ['setup.EXE', 'photos.zip', 'notes.txt', 'Makefile', '.bashrc'];
  expect(names.map((name) => editability(name))).toEqual([
    { ok: false, reason: 'blocked', extension: 'exe' },
    { ok: false, reason: 'archive', extension: 'zip' },
    { ok: true },
    { ok: true },
    { ok: true },
  ]);
});

it.each([
  ['a:b/c?.docx', 'a_b_c_.docx'],
  ['..\\..\\plan.docx', '_.._plan.docx'],
  ['CON.txt', '_CON.txt'],
  ['con .txt', '_con.txt'],
  ['aux', '_aux'],
  ['com1.tar.gz', '_com1.tar.gz'],
  ['console.txt', 'console.txt'],
  ['...', 'file'],
  ['', 'file'],
  ['  .hidden', 'hidden'],
  ['Plan.DOCX', 'Plan.DOCX'],
  [`${'x'.repeat(300)}.docx`, `${'x'.repeat(115)}.docx`],
  // Four bytes a character, and none of them is cut in two.
  [`${'😀'.repeat(100)}.docx`, `${'😀'.repeat(48)}.docx`],
])('stores %j as %j', (given, name) => {
  expect(safeFileName(given)).toBe(name);
  expect(safeFileName(name)).toBe(name);
});

it('keeps paths short as long as the folder allows', () => {
  const name = `${'x'.repeat(300)}.txt`;
  expect(fileNameWithinPathLimit(`${'f'.repeat(59)}//`, name)).toHaveLength(120);
  expect(fileNameWithinPathLimit('f'.repeat(150), name, '\\')).toHaveLength(49);
  expect(fileNameWithinPathLimit('f'.repeat(190), name)).toHaveLength(16);
});

it('writes the marks of both systems', () => {
  const lines = '[ZoneTransfer]\r\nZoneId=3\r\n';
  expect(zoneMark('https://acme.example:8443/files/7?token=x')).toBe(
    `${lines}HostUrl=https://acme.example:8443/\r\n`,
  );
  expect([zoneMark(''), zoneMark('file:///x')]).toEqual([lines, lines]);
  expect(quarantineMark(Date.UTC(2024, 0, 1))).toBe('0081;65920080;Lumivane Desktop;');
});
