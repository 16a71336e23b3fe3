// What other programs put on the clipboard, in a browser.
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { openEditor, type Clipboard, type OpenEditor } from '@dev/gallery/open-editor';

const PICTURE = 'data:image/png;base64,iVBORw0KGgo=';

let editor: OpenEditor;

beforeAll(async () => {
  editor = await openEditor();
});
afterAll(() => editor?.close());
beforeEach(() => editor.clear());

const markdown = () => editor.markdown();

it('makes items of lines in a list', async () => {
  await editor.write('- [ ] a{Enter}');
  await editor.paste({ plain: 'b\nc\n' });
  await expect.poll(markdown).toBe('- [ ] a\n- [ ] b\n- [ ] c');
  await editor.write('{Enter}');
  await editor.paste({ html: '<ul><li>d</li><li>e</li></ul>' });
  await expect.poll(markdown).toBe('- [ ] a\n- [ ] b\n- [ ] c\n- [ ] d\n- [ ] e');
});

it('leaves the cursor below a table', async () => {
  await editor.paste({ html: '<table><tr><td>a</td></tr><tr><td>b</td></tr></table>' });
  await editor.write('c');
  await expect.poll(markdown).toBe('| a |\n| --- |\n| b |\n\nc');
});

it.each<[string, Clipboard, string]>([
  [
    'keeps the text of an office app, not its picture',
    {
      html: `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·  </span>One</p>
        <p class=MsoListParagraph style='mso-list:l0 level2 lfo1'><span style='mso-list:Ignore'>1. </span>Two<img src="file:///a.png"></p>`,
      images: ['image/png'],
    },
    '- One\n  1. Two',
  ],
  [
    'keeps a numbered list of an office app apart from the bullets before it',
    {
      html: `<p style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>·  </span>One</p>
        <p style='mso-list:l1 level1 lfo2'><span style='mso-list:Ignore'>1. </span>Two</p>`,
    },
    '- One\n\n1. Two',
  ],
  [
    'reads the checkboxes of a web page',
    {
      html: '<ul><li><input type="checkbox" checked> a</li><li><input type="checkbox"> b</li></ul>',
    },
    '- [x] a\n- [ ] b',
  ],
  [
    'leaves scripts and foreign looks behind',
    {
      html: '<p class="fixed" style="position:fixed" onclick="x()">a<script>x()</script> <a class="fixed" href="https://example.com">b</a> <a href="javascript:x()">c</a></p>',
    },
    'a [b](https://example.com) c',
  ],
  [
    'keeps the blank lines of a mail',
    { html: '<div>a</div><div><br></div><div>b</div><div>c<br></div>' },
    'a\n\n\nb\n\nc',
  ],
  [
    'tells the paragraphs of plain text from its lines',
    { plain: 'a\r\n\r\nb\r\nc' },
    'a\n\n\nb\n\nc',
  ],
  ['adds no blank lines to paragraphs alone', { plain: 'a\n\nb\n\nc' }, 'a\n\nb\n\nc'],
  ['takes plain text as text', { plain: '**a** <b>' }, '\\*\\*a\\*\\* \\<b>'],
  [
    'makes the first row of a table its head',
    { html: '<table><tr><td>a</td><td>b</td></tr><tr><td colspan="2">c</td></tr></table>' },
    '| a | b |\n| --- | --- |\n| c |  |',
  ],
])('%s', async (_name, clipboard, expected) => {
  await editor.paste(clipboard);
  await expect.poll(markdown).toBe(expected);
  expect(await editor.text.locator('script, [onclick], .fixed, [style*="fixed"]').count()).toBe(0);
});

/** A paragraph as Word copies it, with the marker that it paints before the text. */
const word = (level: number, marker: string, text: string, font = 'Calibri') =>
  `<p class=MsoListParagraphCxSpMiddle style='margin-left:${level * 18}.0pt;text-indent:-18.0pt;
mso-list:l0 level${level} lfo1'><![if !supportLists]><span lang=EN-GB style='font-family:${font};mso-bidi-font-family:
${font}'><span style='mso-list:Ignore'>${marker}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp;&nbsp;&nbsp;
</span></span></span><![endif]><span lang=EN-GB>${text}<o:p></o:p></span></p>

`;

const row = (...cells: string[]) => `<tr height=20>${cells.join('')}</tr>`;

const FROM_OFFICE: [string, string, string][] = [
  [
    'a contract from Word',
    word(1, '4.', 'Payment') +
      word(2, '(a)', 'within 30 days,') +
      word(2, '(b)', 'without deductions:') +
      word(3, '·', 'no fees', 'Symbol') +
      word(1, '5.', 'Term') +
      word(1, '9.', 'Notices'),
    '4. Payment\n\n   (a) within 30 days,\n\n   (b) without deductions:\n   - no fees\n5. Term\n\n9\\. Notices',
  ],
  [
    'clauses from Word that no list can number',
    word(1, '§&nbsp;4', 'Liability') +
      word(2, '(1)', 'None.') +
      word(1, 'Exhibit\nA', 'Prices') +
      word(1, '4.1', 'Scope') +
      word(1, 'i.', 'Parts') +
      word(1, '007.', 'Codes'),
    '§ 4 Liability\n\n(1) None.\n\nExhibit A Prices\n\n4.1 Scope\n\ni. Parts\n\n007\\. Codes',
  ],
  [
    'numbered headings from Word',
    `<h1 style='mso-list:l0 level1 lfo1'><span style='mso-list:Ignore'>4.<span>&nbsp; </span></span>Fees</h1>
<p class=MsoNormal>None.<o:p></o:p></p>${word(1, '5)', 'Term')}`,
    '# 4. Fees\n\nNone.\n\n5) Term',
  ],
  [
    'bullets and boxes to tick from Word',
    word(1, '§', 'one', 'Wingdings') +
      word(1, 'o', 'two', '"Courier New"') +
      word(1, '☐', 'three') +
      word(1, 'þ', 'four', 'Wingdings'),
    '- one\n- two\n\n* [ ] three\n* [x] four',
  ],
  [
    'a list from Outlook',
    `<ol style='margin-top:0cm' start=3 type=a><li class=MsoListParagraph style='mso-list:l0 level1 lfo1'>Price<o:p></o:p></li><li>Term</li></ol>
<ol start=7 type=1><li>Notices</li></ol>`,
    'c. Price\n\nd. Term\n\n7. Notices',
  ],
  [
    'lists from Google Docs',
    `<b style="font-weight:normal;" id="docs-internal-guid-1"><ol style="margin-top:0;"><li dir="ltr" style="list-style-type:decimal;" aria-level="1"><p dir="ltr" role="presentation"><span>Fees</span></p></li><ol><li dir="ltr" style="list-style-type:lower-roman;" aria-level="2"><p dir="ltr" role="presentation"><span>none</span></p></li></ol><li dir="ltr" style="list-style-type:decimal;"><p><span>Term</span></p></li></ol><ul><li dir="ltr" role="checkbox" aria-checked="true" style="list-style-type:none;"><img src="${PICTURE}" alt="checked" aria-roledescription="checkbox"><p style="display:inline-block;"><span>Signed</span></p></li><li role="checkbox" aria-checked="false"><p>Paid</p></li></ul></b>`,
    '1. Fees\n\n   i. none\n2. Term\n\n- [x] Signed\n- [ ] Paid',
  ],
  [
    'a checklist of signs',
    '<ul><li>[ ] one</li><li>☑ <b>two</b></li><li>[x]three</li></ul>',
    '- [ ] one\n- [x] **two**\n- [x] three',
  ],
  [
    'a sheet with merged cells from Excel',
    `<table border=0 cellpadding=0 style='border-collapse:collapse'><!--StartFragment--><col width=64 span=3>${
      row('<td rowspan=2 class=xl65>Team</td>', '<td colspan=2>Hours</td>') +
      row('<td align=right>1</td>', '<td>2</td>') +
      row('<td>Ada</td>', '<td rowspan=2>3</td>', '<td>4</td>') +
      row('<td>Kim</td>')
    }<!--EndFragment--></table>`,
    '| Team | Hours |  |\n| --- | --- | --- |\n|  | 1 | 2 |\n| Ada | 3 | 4 |\n| Kim |  |  |',
  ],
  [
    'a table from Word with more than lines in its cells',
    `<table class=MsoTableGrid>${
      row(
        '<td><h2>Step</h2></td>',
        '<td><p class=MsoNormal>C:\\</p><p class=MsoNormal>D:</p></td>',
      ) +
      row(
        '<td><ol start=2><li>a</li><li>b</li></ol></td>',
        '<td><ul><li>c<ul><li>d</li></ul></li></ul></td>',
      ) +
      row('<td><pre>e\nf</pre></td>', '<td><blockquote>g</blockquote><hr></td>')
    }</table>`,
    '| **Step** | C:\\\\<br>D: |\n| --- | --- |\n| 2\\. a<br>3. b | • c<br>• d |\n| `e`<br>`f` | g |',
  ],
  [
    'a mail that is laid out with tables',
    `<table role="presentation">${row('<td>Hello</td>', '<td></td>')}</table><table>${row(
      `<td><p>Prices:</p><table>${row('<td>a</td>', '<td>1</td>')}</table></td>`,
    )}</table>`,
    'Hello\n\nPrices:\n\n| a | 1 |\n| --- | --- |',
  ],
];

it.each(FROM_OFFICE)('keeps what counts in %s', async (_name, html, expected) => {
  await editor.paste({
    html: `<html><body lang=EN-GB>\n<!--StartFragment-->${html}<!--EndFragment--></body></html>`,
  });
  await expect.poll(markdown).toBe(expected);
});

/** Its markup leaves items open and knows no more of a number than its place. */
const FROM_WRITER: [string, string, string, string][] = [
  [
    'sections',
    `<ol>\n\t<li value="4"><p>Liability</p>\n\t<ol type="a">\n\t\t<li><p>for intent</p>
\t\t<li><p>for gross<br/>\nnegligence</p>\n\t</ol>\n\t<li><p>Term</p>\n\t<li><p></p>\n</ol>`,
    '    § 4 Liability\n        (a) for intent\n        (b) for gross\nnegligence\n    § 5 Term\n    § 6 ',
    '§ 4 Liability\n\n(a) for intent\n\n(b) for gross\\\nnegligence\n\n§ 5 Term',
  ],
  [
    'an outline that counts on from elsewhere',
    `<ol><li value="4"><p>Scope</p>\n\t<ol>\n\t\t<li><p>Works</p>\n\t\t<li><p>Extras</p>\n\t</ol>
\t<li><p>Fees</p>\n\t<li value="9"><p>Term</p>\n</ol>\n<ul>\n\t<li><p>None</p>\n</ul>`,
    '    4. Scope\n        4.1 Works\n        4.2 Extras\n    5. Fees\n    9. Term\n    • None',
    '4. Scope\n\n   4.1 Works\n\n   4.2 Extras\n5. Fees\n\n9\\. Term\n\n- None',
  ],
  [
    'clauses from the middle of an outline',
    '<ol>\n\t<ol><li><p>Extras</p>\n\t</ol>\n\t<li><p></p>\n</ol>',
    '        4.2 Extras\n    5. ',
    '4.2 Extras',
  ],
  [
    'numbered headings',
    `<h1 class="western">\n§ 1Scope</h1>\n<h2 class="western">1.1Works<a href="#sdfootnote1sym"><sup>1</sup></a></h2>
<ol><li value="2"><h1 class="western">Fees</h1>\n</ol>`,
    '§ 1 Scope\n1.1 Works1\n    2. Fees\n',
    '# § 1 Scope\n\n## 1.1 Works1\n\n# 2. Fees',
  ],
];

it.each(FROM_WRITER)(
  'keeps the numbers of LibreOffice: %s',
  async (_name, html, plain, expected) => {
    const head = '<meta name="generator" content="LibreOffice 7.4.7.2 (Linux)"/>';
    await editor.paste({
      html: `<!DOCTYPE html>\n<html>\n<head>\n\t${head}\n</head>\n<body lang="en-US">${html}\n</body>\n</html> `,
      plain,
    });
    await expect.poll(markdown).toBe(expected);
  },
);

it('takes one cell of a sheet into a sentence', async () => {
  await editor.write('It costs ');
  await editor.paste({
    html: `<table border=0><!--StartFragment--><col width=64>${row('<td height=20 align=right>42</td>')}<!--EndFragment--></table>`,
    plain: '42',
  });
  await editor.write(' a day');
  await expect.poll(markdown).toBe('It costs 42 a day');
});
