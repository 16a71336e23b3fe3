import { expect, it } from 'vitest';
import {
  buildEditLink,
  describeDocumentEditorLink,
  isDocumentEditorLink,
  parseDocumentEditorLink,
} from './links';

const EDIT = 'lumivane://document-editor/edit';
const edit = (given = {}) => ({
  kind: 'edit',
  host: 'acme.example',
  fileId: '7',
  version: null,
  userId: null,
  ...given,
});

it.each([
  [`${EDIT}?host=acme.example&file=7`, {}],
  ['  LUMIVANE://Document-Editor/edit///?file=007&host=Acme.Example&x=1 ', { fileId: '007' }],
  [
    `${EDIT}?host=acme.example:8443&file=7&version=3&user=9`,
    { host: 'acme.example:8443', version: 3, userId: '9' },
  ],
  // No version of its own.
  [`${EDIT}?host=acme.example&file=7&version=0`, {}],
])('reads the link %s', (link, given) => {
  expect(parseDocumentEditorLink(link)).toEqual(edit(given));
});

it.each([
  ['lumivane://abc-17', 17, 'US'],
  ['lumivane://abc-def-17-eu/', 17, 'EU'],
  ['lumivane://abc-17-eu?x=1#y', 17, 'EU'],
])('reads the older link %s', (link, version, region) => {
  expect(parseDocumentEditorLink(link)).toEqual({ kind: 'legacy', version, region });
});

const QUERY = 'host=acme.example&file=7';
const long = (length: number) => `${EDIT}?${QUERY}&x=`.padEnd(length, 'x');

it.each([
  [7, 'not a string'],
  ['https://acme.example', 'not a lumivane:// link'],
  [long(2049), 'too long'],
  ['lumivane://document-editor/Edit', 'unknown action'],
  ['lumivane://document-editor/edit/../open', 'unknown action'],
  [`${EDIT}?${QUERY}&user=1&user=2`, 'repeated user'],
  [`${EDIT}?file=7`, 'bad host'],
  [`${EDIT}?file=7&host=acme`, 'bad host'],
  [`${EDIT}?file=7&host=acme.example.`, 'bad host'],
  [`${EDIT}?file=7&host=acme.example/x`, 'bad host'],
  [`${EDIT}?file=7&host=user@acme.example`, 'bad host'],
  [`${EDIT}?file=7&host=acme.example:123456`, 'bad host'],
  [`${EDIT}?file=7&host=-a.example`, 'bad host'],
  [`${EDIT}?file=7&host=${'a.'.repeat(126)}aa`, 'bad host'],
  [`${EDIT}?host=acme.example`, 'bad file'],
  [`${EDIT}?host=acme.example&file=${'1'.repeat(16)}`, 'bad file'],
  [`${EDIT}?host=acme.example&file=../7`, 'bad file'],
  [`${EDIT}?host=acme.example&file=٧`, 'bad file'],
  [`${EDIT}?${QUERY}&version=`, 'bad version'],
  [`${EDIT}?${QUERY}&version=1234567`, 'bad version'],
  [`${EDIT}?${QUERY}&user=x`, 'bad user'],
  ['lumivane://document-editor?host=acme.example', 'bad legacy version'],
  ['lumivane://abc-eu', 'bad legacy version'],
  ['lumivane://17', 'bad legacy link'],
  ['lumivane://-17', 'bad legacy link'],
])('refuses %s', (link, reason) => {
  expect(parseDocumentEditorLink(link)).toEqual({ kind: 'invalid', reason });
});

it('takes links of the full length', () => {
  expect(parseDocumentEditorLink(long(2048))).toEqual(edit());
});

it('recognises the scheme at the very beginning', () => {
  const texts = ['lumiVANE://', ' lumivane://', 'lumivane:/', null];
  expect(texts.map(isDocumentEditorLink)).toEqual([true, false, false, false]);
});

it('builds links and tells of them without the person', () => {
  const link = buildEditLink({ host: 'acme.example', fileId: 7, version: 2, userId: '55' });
  expect(link).toBe(`${EDIT}?host=acme.example&file=7&version=2&user=55`);
  expect(parseDocumentEditorLink(link)).toEqual(edit({ version: 2, userId: '55' }));
  expect(describeDocumentEditorLink(link)).toEqual({
    kind: 'edit',
    host: 'acme.example',
    fileId: '7',
    version: 2,
  });
  expect(describeDocumentEditorLink('x-y')).toMatchObject({ kind: 'invalid', length: 3 });
});
