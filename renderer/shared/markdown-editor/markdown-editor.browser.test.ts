// Typing and dropping as a person does, in a browser.
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { openEditor, type OpenEditor } from '@dev/gallery/open-editor';

let editor: OpenEditor;
let page: OpenEditor['page'];
let write: OpenEditor['write'];
let paste: OpenEditor['paste'];
let markdown: OpenEditor['markdown'];

beforeAll(async () => {
  editor = await openEditor();
  ({ page, write, paste, markdown } = editor);
});
afterAll(() => editor?.close());
beforeEach(() => editor.clear());

const text = () => editor.text;
const button = (name: string) => editor.button(name);

it.each([
  [
    'lists',
    '- one{Enter}two{Enter}{Tab}deep{Enter}{Enter}{Enter}end',
    '- one\n- two\n  - deep\n\nend',
  ],
  ['tasks', '- [ ] a{Enter}b{Enter}{Tab}[x] c', '- [ ] a\n- [ ] b\n  - [x] c'],
  ['tasks out of bullets', '- a{Enter}{Tab}b{Control+Shift+9}', '- a\n  - [ ] b'],
  ['tasks out of numbers', '1. a{Enter}{Tab}b{ArrowUp}{Control+t}', '- [ ] a\n  - [ ] b'],
  ['tasks out of a mixed list', '- a{Enter}[x] b{Control+Shift+9}', '- [ ] a\n- [x] b'],
  ['a list whose marks are typed too', '- a{Enter}- b{Enter}- [x] c', '- a\n- b\n- [x] c'],
  ['numbers that are typed too', '1. a{Enter}2. b{Enter}- c', '1. a\n2. b\n3. \\- c'],
  ['numbers with a bracket', '1) a{Enter}b', '1) a\n2) b'],
  ['code', '```js a -- b{Enter}{Enter}{Enter}`c -- d` -- e', '```js\na -- b\n```\n\n`c -- d` — e'],
  ['on after the end of code', '```{Enter}a{Enter}```{Enter}b', '```\na\n```\n\nb'],
  ['an indent in code', '```{Enter}a{Enter}{Tab}b', '```\na\n  b\n```'],
  // It has nowhere to go, but must not take the keyboard away.
  ['on after a Tab in the first item', '- a{Tab}b{Enter}{Tab}c', '- ab\n  - c'],
  ['signs', '"a" it\'s... -> 1/2 x', '“a” it’s… → ½ x'],
  [
    'the letters of clauses',
    '(c) 2027{Enter}§ 4 (r){Enter}(a) x{Enter}(b) y{Enter}(c) z',
    '© 2027\n\n§ 4 (r)\n\n(a) x\n\n(b) y\n\n(c) z',
  ],
  [
    'addresses as they are typed',
    "https://a.example/b--c...d?e!=4x4 g--h@example.com l--m{Enter}o'k@example.com ",
    "https://a.example/b--c...d?e!=4x4 g--h@example.com l—m\n\n<o'k@example.com>",
  ],
  [
    'links',
    'www.example.com [a](https://example.com/b) c',
    'www.example.com [a](https://example.com/b) c',
  ],
  [
    'addresses in a sentence',
    'https://a.example, (see http://b.example/c). `http://d.example`, e.example1, x',
    'https://a.example, (see http://b.example/c). `http://d.example`, e.example1, x',
  ],
  ['blank lines', 'a{Enter}{Enter}b{Shift+Enter}c', 'a\n\n\nb\\\nc'],
  ['marks', '{Control+b}a{Control+b} {Control+i}b{Control+i}', '**a** *b*'],
  ['a quote', '> a{Enter}{Enter}b', '> a\n\nb'],
])('writes %s', async (_name, keys, expected) => {
  await write(keys);
  await expect.poll(markdown).toBe(expected);
});

it('makes text of a heading from its start, not from within it', async () => {
  await write('# ab{Backspace}');
  await expect.poll(markdown).toBe('# a');
  await write('{Backspace}{Backspace}c');
  await expect.poll(markdown).toBe('c');
});

/** What other programs get of the selection. */
const copied = (type: string) =>
  editor.text.evaluate((element, wanted) => {
    const clipboardData = new DataTransfer();
    const options = { clipboardData, bubbles: true, cancelable: true };
    element.dispatchEvent(new ClipboardEvent('copy', options));
    return clipboardData.getData(wanted).trimEnd();
  }, type);

it('gives its text to other programs line by line', async () => {
  await write('One{Enter}- a{Enter}b{Enter}{Tab}c{Shift+Enter}d{Control+a}');
  expect(await copied('text/plain')).toBe('One\na\nb\nc\nd');
});

it('gives numbers, ticks and tables along', async () => {
  await editor.paste({
    html: `<ol start="4"><li>Fees<ol><li>net</li></ol></li><li>Term</li><li>End</li></ol>
      <ul><li>[x] Signed</li></ul>
      <table><tr><td>a</td><td>b</td></tr><tr><td>1<br>2</td><td>3</td></tr></table>`,
  });
  await write('{Control+a}');
  expect(await copied('text/plain')).toBe(
    '4. Fees\n   1. net\n5. Term\n6. End\n☑ Signed\na\tb\n1 2\t3',
  );

  // From the middle of a list, and of a line.
  await editor.text.getByText('Term').click();
  await write('{Home}{Shift+End}');
  // The editor hears of a selection a moment after the browser has made it.
  await expect.poll(() => copied('text/plain')).toBe('Term');
  await write('{Shift+ArrowDown}');
  await expect.poll(() => copied('text/plain')).toBe('5. Term\n6. End');
  expect(await copied('text/html')).toContain('start="5"');
});

it('takes back a line or a phrase at a time', async () => {
  await write('One, two. Three{Enter}four{Control+z}');
  await expect.poll(markdown).toBe('One, two. Three');
  await write('{Control+z}');
  await expect.poll(markdown).toBe('One, two.');
  await write('{Control+y}{Control+y}');
  await expect.poll(markdown).toBe('One, two. Three\n\nfour');
  await write('{Control+a}new');
  await button('Heading 1').click();
  await expect.poll(markdown).toBe('# new');
  await write('{Control+z}');
  await expect.poll(markdown).toBe('new');
  await write('{Control+z}');
  await expect.poll(markdown).toBe('One, two. Three\n\nfour');
});

it('takes back what was typed behind a paste, and only then the paste', async () => {
  await write('a ');
  await paste({ html: '<ul><li>b</li><li>c</li></ul><p>d</p>' });
  await write('e{Control+z}');
  await expect.poll(markdown).toBe('a b\n\n- c\n\nd');
  await write('{Control+z}');
  await expect.poll(markdown).toBe('a');
});

it('makes a list of everything that is selected, without the empty line below', async () => {
  await write('a{Enter}b{Control+a}');
  for (const kind of ['Task list', 'Bullet list', 'Numbered list']) await button(kind).click();
  await expect.poll(markdown).toBe('1. a\n2. b');
});

it('makes one piece of code of the selected lines, and ends it', async () => {
  await write('a{Enter}b{Enter}c{Control+a}');
  for (const toggle of [() => button('Code').click(), () => write('{Control+Alt+c}')]) {
    await toggle();
    await expect.poll(markdown).toBe('```\na\nb\nc\n```');
    await toggle();
    await expect.poll(markdown).toBe('a\\\nb\\\nc');
  }
});

it('goes on behind a link that was put on a word', async () => {
  await write('a b{Shift+ArrowLeft}');
  await button('Insert link').click();
  await page.getByRole('textbox', { name: 'URL' }).fill('https://example.com ');
  await write('{Enter}');
  await expect.poll(markdown).toBe('a [b](https://example.com)');
  await write(' c');
  await expect.poll(markdown).toBe('a [b](https://example.com) c');
});

it('takes a composed word as one, and the text to the right from the right', async () => {
  const session = await page.context().newCDPSession(page);
  for (const part of ['に', 'にほ', 'にほん']) {
    const end = part.length;
    await session.send('Input.imeSetComposition', {
      text: part,
      selectionStart: end,
      selectionEnd: end,
    });
  }
  const heard = page.locator('output').first();
  const before = await heard.textContent();
  const enter = { key: 'Enter', windowsVirtualKeyCode: 229, modifiers: 2 };
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter });
  expect(await heard.textContent()).toBe(before);
  await session.send('Input.insertText', { text: '日本' });
  await write('{Enter}שלום');
  await expect.poll(markdown).toBe('日本\n\nשלום');
  const side = await text().evaluate((element) => {
    const range = document.createRange();
    range.selectNodeContents(element.querySelectorAll('p')[1] ?? element);
    return range.getBoundingClientRect().left > element.getBoundingClientRect().width / 2;
  });
  expect(side).toBe(true);
});

it('takes a text from its host without a report, and never undoes into the one before', async () => {
  await write('mine');
  await button('Set a text').click();
  await expect.poll(() => text().textContent()).toBe('From the host');
  expect(await markdown()).toBe('* From the host\n');
  await text().click();
  await write('{Control+z}{Control+End}');
  expect(await markdown()).toBe('* From the host\n');
  await text().getByText('From the host').click();
  await write('{End}!');
  await expect.poll(markdown).toBe('* From the host!\n');
});

it('tells its host of Ctrl+Enter, but not under a dialog or where nothing can be written', async () => {
  const heard = page.locator('output').first();
  await write('a{Control+Enter}b');
  await expect.poll(markdown).toBe('ab');
  const before = Number(await heard.textContent());
  expect(before).toBeGreaterThan(0);

  await button('Insert link').click();
  const address = page.getByRole('textbox', { name: 'URL' });
  await address.fill('example.com');
  await page.getByText('Please enter a valid URL').waitFor();
  await write('{Control+Enter}{Enter}');
  await address.fill('https://example.com');
  await write('{Enter}');
  await expect.poll(markdown).toContain('https://example.com');
  expect(Number(await heard.textContent())).toBe(before);

  await button('Read-only').click();
  await write('{Control+Enter}');
  expect(Number(await heard.textContent())).toBe(before);
  await button('Read-only').click();
});

it('opens a link with Ctrl and a click, not with a click alone', async () => {
  await page.evaluate(() => {
    const openExternal = (url: string) => (document.title = url);
    Object.assign(window, { desktop: { openExternal } });
  });
  const title = await page.title();
  const link = page.getByRole('link', { name: 'the plan' });
  await link.first().click();
  await link.last().click();
  expect(await page.title()).toBe(title);
  await link.last().click({ modifiers: ['Control'] });
  await expect.poll(() => page.title()).toBe('https://example.com/plan');
});

describe('an image from a file', () => {
  /** Answers each upload when the test says so. */
  async function holdUploads(): Promise<(address: string | null) => Promise<void>> {
    await page.evaluate(() => {
      const waiting: ((address: string | null) => void)[] = [];
      const apiRequest = () =>
        new Promise((resolve) =>
          waiting.push((address) =>
            resolve({
              status: address ? 200 : 500,
              statusText: '',
              headers: { 'content-type': 'application/json' },
              body: JSON.stringify({ file: { downloadURL: address } }),
            }),
          ),
        );
      Object.assign(window, { desktop: { apiRequest }, waiting });
    });
    return (address) =>
      page.evaluate(async (url) => {
        const { waiting } = window as unknown as { waiting: ((url: string | null) => void)[] };
        while (!waiting.length) await new Promise((resolve) => setTimeout(resolve, 10));
        waiting.shift()?.(url);
      }, address);
  }

  it('is there at once, and has its address when the upload is through', async () => {
    const answer = await holdUploads();
    await write('a ');
    await paste({ images: ['image/png', 'image/webp', 'image/gif'] });
    await expect.poll(markdown).toMatch(/^a !\[dot 1\]\(blob:[^)]+\)!\[dot 3\]\(blob:[^)]+\)$/);
    await answer('https://example.com/1.png');
    await answer(null);
    await expect.poll(markdown).toBe('a ![dot 1](https://example.com/1.png)');
  });

  it('never comes back with the address of its preview', async () => {
    const answer = await holdUploads();
    await write('a');
    await paste({ images: ['image/png'] });
    await expect.poll(markdown).toContain('blob:');
    await write('{Control+z}');
    await expect.poll(markdown).toBe('a');
    const released = page.evaluate(
      () => new Promise<string>((resolve) => (URL.revokeObjectURL = resolve)),
    );
    await answer('https://example.com/1.png');
    // With its preview, the upload has ended.
    await released;
    await write('{Control+y}');
    await expect.poll(markdown).toBe('a![dot 1](https://example.com/1.png)');
  });
});

it('leaves its text alone while "Insert image" is open, and gets the keyboard back', async () => {
  await write('a');
  await button('Insert image').click();
  await page.getByRole('dialog').waitFor();
  await page.keyboard.type('b');
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  await write('c');
  await expect.poll(markdown).toBe('ac');
});
