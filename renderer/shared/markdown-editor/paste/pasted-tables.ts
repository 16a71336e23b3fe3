import { renamed, writeMarker } from './list-markers';

/** Markdown has tables of plain cells, each with lines of text and nothing else. */
export function tidyTables(body: HTMLElement): void {
  // Mails place their parts with tables.
  for (const table of body.querySelectorAll<HTMLTableElement>(
    'table[role="presentation"], table:has(table)',
  )) {
    leaveTable(table);
  }
  for (const table of body.querySelectorAll('table')) {
    // One cell of a spreadsheet is meant as its text.
    if (table.querySelectorAll('td, th').length === 1) leaveTable(table);
    else {
      splitMergedCells(table);
      for (const cell of table.querySelectorAll('td, th')) keepLinesAlone(cell);
    }
  }
}

function leaveTable(table: HTMLTableElement): void {
  const cells = [...table.rows].flatMap((row) => [...row.cells]);
  table.replaceWith(...cells.map((cell) => renamed(cell, 'div')));
}

/** What a cell reaches over besides its own place are empty cells. */
function splitMergedCells({ rows }: HTMLTableElement): void {
  const grid: HTMLTableCellElement[][] = [...rows].map(() => []);
  [...rows].forEach(({ cells }, top) => {
    let left = 0;
    for (const cell of cells) {
      while (grid[top]?.[left]) left += 1;
      const { colSpan, rowSpan } = cell;
      // A span of 0 goes down to the last row.
      for (const row of grid.slice(top, top + (rowSpan || Infinity))) {
        for (let column = left; column < left + colSpan; column += 1) row[column] = emptyCell();
      }
      grid[top]?.splice(left, 1, cell);
      for (const span of ['colspan', 'rowspan']) cell.removeAttribute(span);
    }
  });
  [...rows].forEach((row, top) =>
    row.replaceChildren(...Array.from(grid[top] ?? [], (cell) => cell ?? emptyCell())),
  );
}

const emptyCell = () => document.createElement('td');

/** Anything else in a cell would end the table. */
function keepLinesAlone(cell: Element): void {
  for (const item of cell.querySelectorAll('li')) writeMarker(item, markerOf(item));
  for (const block of cell.querySelectorAll('li, ul, ol, blockquote')) renamed(block, 'div');
  for (const heading of cell.querySelectorAll('h1, h2, h3, h4, h5, h6')) {
    const words = document.createElement('strong');
    words.append(...heading.childNodes);
    heading.append(words);
    renamed(heading, 'p');
  }
  for (const code of cell.querySelectorAll('pre')) {
    const lines = code.textContent.trimEnd().split('\n').map(lineOfCode);
    code.replaceWith(...lines);
  }
  for (const rule of cell.querySelectorAll('hr')) rule.remove();
}

function markerOf(item: HTMLLIElement): string {
  const list = item.parentElement;
  if (item.dataset.checked) return item.dataset.checked === 'true' ? '☑' : '☐';
  return list instanceof HTMLOListElement
    ? `${list.start + [...list.children].indexOf(item)}.`
    : '•';
}

function lineOfCode(text: string): HTMLElement {
  const [line, code] = [document.createElement('p'), document.createElement('code')];
  code.append(text);
  line.append(code);
  return line;
}
