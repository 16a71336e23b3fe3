import { html, Markup } from '../html';

const ITEM = /^\s*(?:[-*]|\d+\.)\s+(?:\[([ x])\]\s+)?(.+)$/;

/** Shows the part of Markdown that descriptions and comments use. */
export function prose(text: string): Markup {
  // Code keeps its empty lines.
  const blocks = text.match(/```[^]*?(?:```|$)|(?:(?!\n{2}|```)[^])+/g) ?? [];
  return html`<div class="prose">
    ${blocks
      .map((one) => one.trim())
      .filter(Boolean)
      .map(block)}
  </div>`;
}

function block(text: string): Markup {
  const code = /^```[^\n]*\n([^]*?)\n?(?:```)?$/.exec(text)?.[1];
  if (code !== undefined) return html`<pre>${code}</pre>`;
  const lines = text.split('\n');
  if (lines.every((line) => line.startsWith('>'))) {
    return html`<blockquote>
      ${block(lines.map((line) => line.replace(/^>\s?/, '')).join('\n'))}
    </blockquote>`;
  }
  const items = lines.map((line) => ITEM.exec(line));
  if (items.every((item) => item !== null)) {
    const rows = items.map(([, mark, words = '']) =>
      mark === undefined
        ? html`<li>${inline(words)}</li>`
        : html`<li class="todo ${mark === 'x' && 'done'}">${inline(words)}</li>`,
    );
    return /^\s*\d/.test(text)
      ? html`<ol>
          ${rows}
        </ol>`
      : html`<ul>
          ${rows}
        </ul>`;
  }
  const heading = /^#{1,6}\s+(.+)$/.exec(text)?.[1];
  if (heading) return html`<h3>${inline(heading)}</h3>`;
  return html`<p>${lines.map((line, index) => [index > 0 && html`<br />`, inline(line)])}</p>`;
}

function inline(text: string): Markup {
  const escaped = html`${text}`.text;
  return new Markup(
    escaped
      .replace(/`([^`]+)`/g, '<code>$1</code>')
      .replace(/\*\*([^*]+)\*\*/g, '<strong>$1</strong>')
      .replace(/(^|[\s(])[*_]([^*_]+)[*_](?=$|[\s.,;:!?)])/g, '$1<em>$2</em>')
      .replace(/!\[([^\]]*)\]\((https:\/\/[^\s)]+)\)/g, '<img src="$2" alt="$1">')
      .replace(/\[([^\]]+)\]\((https?:\/\/[^\s)]+)\)/g, '<a href="$2" target="_blank">$1</a>'),
  );
}

const KEPT_TAGS =
  'p|h[1-6]|ul|ol|li|strong|em|u|s|code|pre|blockquote|br|hr|table|thead|tbody|tr|th|td';
const LINK =
  /&lt;a\s(?:(?!&gt;)[^])*?href=&quot;(https?:\/\/(?:(?!&quot;)\S)+)&quot;(?:(?!&gt;)[^])*&gt;/g;
const IMAGE =
  /&lt;img\s(?:(?!&gt;)[^])*?src=&quot;(https:\/\/(?:(?!&quot;)\S)+)&quot;(?:(?!&gt;)[^])*&gt;/g;
const ATTRIBUTES = '(?:\\s(?:(?!&gt;)[^])*)?';

/**
 * Shows HTML that a client sent. Everything counts as text at first; known tags come back without
 * their attributes, links and pictures with their address.
 */
export function richText(content: string): Markup {
  return new Markup(
    html`${content}`.text
      .replace(LINK, '<a href="$1" target="_blank">')
      .replaceAll('&lt;/a&gt;', '</a>')
      .replace(IMAGE, '<img src="$1" alt="">')
      .replace(new RegExp(`&lt;(/?(?:${KEPT_TAGS}))${ATTRIBUTES}/?&gt;`, 'g'), '<$1>')
      .replace(/&lt;\/?\w(?:(?!&gt;)[^])*&gt;/g, '')
      .replace(/&amp;(?=(?:amp|lt|gt|quot|nbsp|#39);)/g, '&'),
  );
}
