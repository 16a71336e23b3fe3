// Typing, pasting and dropping as a person does, in a browser.
import { openGallery, type OpenGallery } from '@dev/gallery/open-gallery';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest';

/** A red dot. */
const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAYAAACNbyblAAAAHElEQVQI12P4//8/w38GIAXDIBKE0DHxgljNBAAO9TXL0Y4OHwAAAABJRU5ErkJggg==';

let gallery: OpenGallery;
let page: Page;

beforeAll(async () => {
  gallery = await openGallery();
  page = await gallery.openStory('MarkdownEditor');
});
afterAll(() => gallery?.close());
beforeEach(async () => {
  await button('Clear').click();
  await text().click();
});

const text = () => page.getByRole('textbox', { name: 'Write something…' }).first();
const markdown = () => page.locator('pre:not([role=textbox] pre)').textContent();
const button = (name: string) => page.getByRole('button', { name, exact: true }).first();

/** Keys in braces are pressed, everything else is typed. */
async function write(keys: string): Promise<void> {
  for (const part of keys.split(/(\{[^}]+\})/)) {
    if (part.startsWith('{')) await page.keyboard.press(part.slice(1, -1));
    else await page.keyboard.type(part);
  }
}

interface Clipboard {
  html?: string;
  plain?: string;
  /** Types of image files. */
  images?: string[];
}

async function paste({ html, plain, images = [] }: Clipboard): Promise<void> {
  await text().evaluate(
    async (element, clipboard) => {
      const data = new DataTransfer();
      if (clipboard.html) data.setData('text/html', clipboard.html);
      if (clipboard.plain) data.setData('text/plain', clipboard.plain);
      const content = await (await fetch(`data:image/png;base64,${clipboard.png}`)).blob();
      clipboard.images.forEach((type, index) =>
        data.items.add(new File([content], `dot ${index + 1}`, { type })),
      );
      const options = { clipboardData: data, bubbles: true, cancelable: true };
      element.dispatchEvent(new ClipboardEvent('paste', options));
    },
    { html, plain, images, png: PNG },
  );
}

it.each([
  [
    'lists',
    '- one{Enter}two{Enter}{Tab}deep{Enter}{Enter}{Enter}end',
    '- one\n- two\n  - deep\n\nend',
  ],
  ['tasks', '- [ ] a{Enter}b{Enter}{Tab}[x] c', '- [ ] a\n- [ ] b\n  - [x] c'],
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
  // The editor hears of a moved cursor a moment later.
  await page.waitForTimeout(150);
  await write('{Home}');
  await page.waitForTimeout(150);
  await write('{Backspace}');
  await expect.poll(markdown).toBe('a');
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

it('makes a list of everything that is selected, without the empty line below', async () => {
  await write('a{Enter}b{Control+a}');
  for (const kind of ['Task list', 'Bullet list', 'Numbered list']) await button(kind).click();
  await expect.poll(markdown).toBe('1. a\n2. b');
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

describe('a paste', () => {
  it('of lines into a list makes items', async () => {
    await write('- [ ] a{Enter}');
    await paste({ plain: 'b\nc\n' });
    await expect.poll(markdown).toBe('- [ ] a\n- [ ] b\n- [ ] c');
    await write('{Enter}');
    await paste({ html: '<ul><li>d</li><li>e</li></ul>' });
    await expect.poll(markdown).toBe('- [ ] a\n- [ ] b\n- [ ] c\n- [ ] d\n- [ ] e');
  });

  it('of a table leaves the cursor below it', async () => {
    await paste({ html: '<table><tr><td>a</td></tr><tr><td>b</td></tr></table>' });
    await write('c');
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
    await paste(clipboard);
    await expect.poll(markdown).toBe(expected);
    expect(await text().locator('script, [onclick], .fixed, [style*="fixed"]').count()).toBe(0);
  });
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
    await page.waitForTimeout(600);
    await paste({ images: ['image/png'] });
    await expect.poll(markdown).toContain('blob:');
    await write('{Control+z}');
    await expect.poll(markdown).toBe('a');
    await answer('https://example.com/1.png');
    await page.waitForTimeout(100);
    await write('{Control+y}');
    await expect.poll(markdown).toBe('a![dot 1](https://example.com/1.png)');
  });
});
