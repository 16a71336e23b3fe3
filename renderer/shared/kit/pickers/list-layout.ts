import type { DropdownOption, DropdownSection } from './dropdown-options';

/* All rows are equally high, so that a list of thousands draws only what is in view. */
const ROW_HEIGHT = 32;
const HEADING_HEIGHT = 28;
/** Above the first row and below the last. */
const SPACE = 4;

interface PlacedSection extends DropdownSection {
  /** Position of its first option among those of all sections. */
  first: number;
  /** Pixels from the top of the list's content. */
  top: number;
  height: number;
  headingHeight: number;
}

interface PlacedRow {
  option: DropdownOption;
  /** Among the options of all sections. */
  position: number;
  /** Pixels from the top of the section. */
  top: number;
}

export function placeSections(sections: readonly DropdownSection[]): PlacedSection[] {
  let top = SPACE;
  let first = 0;
  return sections.map((section) => {
    const headingHeight = section.heading === null ? 0 : HEADING_HEIGHT;
    const height = headingHeight + section.options.length * ROW_HEIGHT;
    const placed = { ...section, first, top, height, headingHeight };
    top += height;
    first += section.options.length;
    return placed;
  });
}

export function contentHeight(sections: readonly PlacedSection[]): number {
  const last = sections.at(-1);
  return last ? last.top + last.height + SPACE : 0;
}

/** The rows of a section that reach into a stretch of the list's content. */
export function rowsWithin(section: PlacedSection, from: number, to: number): PlacedRow[] {
  const firstRow = section.top + section.headingHeight;
  const start = Math.max(0, Math.floor((from - firstRow) / ROW_HEIGHT));
  const end = Math.max(start, Math.ceil((to - firstRow) / ROW_HEIGHT));
  return section.options.slice(start, end).map((option, index) => ({
    option,
    position: section.first + start + index,
    top: section.headingHeight + (start + index) * ROW_HEIGHT,
  }));
}

/** The least scrolling that shows an option, below the heading that sticks over it. */
export function scrollToShow(
  sections: readonly PlacedSection[],
  position: number,
  view: { scrollTop: number; height: number },
): number {
  const section = sections.findLast(({ first }) => first <= position);
  if (!section) return view.scrollTop;
  const top = section.top + section.headingHeight + (position - section.first) * ROW_HEIGHT;
  const highest = top - section.headingHeight - SPACE;
  const lowest = top + ROW_HEIGHT + SPACE - view.height;
  return Math.max(0, Math.min(highest, Math.max(lowest, view.scrollTop)));
}
