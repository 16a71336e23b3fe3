import { expect, it } from 'vitest';
import { prose, richText } from './prose';

const tight = (markup: { text: string }): string => markup.text.replace(/\s*\n\s*/g, '');

it.each([
  [
    'Half a **day**.\nWith *six* people',
    '<p>Half a <strong>day</strong>.<br />With <em>six</em> people</p>',
  ],
  ['- [x] One\n- Two', '<ul><li class="todo done">One</li><li>Two</li></ul>'],
  ['```js\na < b\n\nc\n```', '<pre>a &lt; b\n\nc</pre>'],
  ['> Could you\n> look?', '<blockquote><p>Could you<br />look?</p></blockquote>'],
  ['[x](javascript:alert(1))', '<p>[x](javascript:alert(1))</p>'],
])('shows %j', (text, expected) => {
  expect(tight(prose(text))).toBe(tight({ text: `<div class="prose">${expected}</div>` }));
});

it.each([
  [
    '<h2 onclick="a()">Plan</h2><p>A &amp; B &lt;b&gt;</p>',
    '<h2>Plan</h2><p>A &amp; B &lt;b&gt;</p>',
  ],
  ['<p><script>alert(1)</script></p>', '<p>alert(1)</p>'],
  [
    '<a class="x" href="https://a.example/?b=1">A</a>',
    '<a href="https://a.example/?b=1" target="_blank">A</a>',
  ],
  [
    '<img class="markdown-image" src="https://a.example/1" alt="Plan" />',
    '<img src="https://a.example/1" alt="">',
  ],
  ['<a href="javascript:a()">A</a><img src=x onerror=a()>', 'A</a>'],
])('keeps of %j what is harmless', (content, expected) => {
  expect(richText(content).text).toBe(expected);
});
