import { html, Markup } from '../html';

/** Shows the small part of Markdown that descriptions and comments use. */
export function prose(text: string): Markup {
  const blocks = text.split(/\n{2,}/).filter(Boolean);
  return html`<div class="prose">${blocks.map(block)}</div>`;
}

function block(text: string): Markup {
  const lines = text.split('\n');
  const items = lines.map((line) => /^\s*(?:[-*]|\d+\.)\s+(?:\[[ x]\]\s+)?(.+)$/.exec(line)?.[1]);
  if (items.every((item) => item !== undefined)) {
    const rows = items.map((item) => html`<li>${inline(item)}</li>`);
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
      .replace(/!\[([^\]]*)\]\((https:\/\/[^\s)]+)\)/g, '<img src="$2" alt="$1">')
      .replace(/\[([^\]]+)\]\((https?:\/\/[^\s)]+)\)/g, '<a href="$2" target="_blank">$1</a>'),
  );
}
