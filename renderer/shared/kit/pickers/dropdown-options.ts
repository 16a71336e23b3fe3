import { foldText } from '@common/values/fold-text';
import type { Component } from 'vue';

export type DropdownValue = string | number;

interface OptionRecord<Value> {
  value: Value;
}

interface GroupRecord<Value> {
  options: readonly (Value | OptionRecord<Value>)[];
}

/**
 * A plain value, an option's record or a group's record. Which keys of a record are read, the
 * dropdown's properties say; `icon` is the key of a component that stands before the label. Values
 * under other keys than "value" take their type from the chosen one.
 */
export type DropdownEntry<Value extends DropdownValue = DropdownValue> =
  Value | OptionRecord<Value> | GroupRecord<Value> | object;

/** The names under which records keep what the dropdown reads. */
interface DropdownKeys {
  value: string;
  label: string;
  disabled: string;
  /** Its presence makes a record a group. */
  group: string;
  groupOptions: string;
}

export interface DropdownOption {
  value: DropdownValue;
  label: string;
  /** The label as the filter compares it. */
  searchText: string;
  isDisabled: boolean;
  icon?: Component;
}

/** Options that follow each other, under a heading or none. */
export interface DropdownSection {
  heading: string | null;
  options: DropdownOption[];
}

type Fields = Record<string, unknown>;

export function readSections(
  entries: readonly DropdownEntry[],
  keys: DropdownKeys,
): DropdownSection[] {
  const sections: DropdownSection[] = [];
  for (const entry of entries) {
    if (typeof entry === 'object' && keys.group in entry) {
      const fields = entry as Fields;
      const options = fields[keys.groupOptions];
      // A heading without options isn't shown.
      if (!Array.isArray(options) || !options.length) continue;
      sections.push({
        heading: textOf(fields[keys.group]),
        options: options.map((option) => readOption(option, keys)),
      });
    } else {
      const option = readOption(entry, keys);
      const last = sections.at(-1);
      if (last?.heading === null) last.options.push(option);
      else sections.push({ heading: null, options: [option] });
    }
  }
  return sections;
}

function readOption(entry: DropdownEntry, keys: DropdownKeys): DropdownOption {
  if (typeof entry !== 'object') return withLabel(`${entry}`, { value: entry, isDisabled: false });
  const fields = entry as Fields;
  const value = fields[keys.value];
  return withLabel(textOf(fields[keys.label]), {
    value: typeof value === 'number' ? value : textOf(value),
    isDisabled: Boolean(fields[keys.disabled]),
    icon: fields.icon as Component | undefined,
  });
}

function withLabel(
  label: string,
  rest: Omit<DropdownOption, 'label' | 'searchText'>,
): DropdownOption {
  return { ...rest, label, searchText: foldText(label) };
}

function textOf(value: unknown): string {
  return String(value ?? '');
}

/**
 * The options whose label contains the text. Accents that were typed are meant, "Thúy" is somebody else than
 * "Thùy": those with them come first. A group without any goes with its heading.
 */
export function filterSections(
  sections: readonly DropdownSection[],
  text: string,
): DropdownSection[] {
  const wanted = foldText(text);
  const typed = text.toLowerCase();
  return sections
    .map(({ heading, options }) => {
      const found = options.filter(({ searchText }) => searchText.includes(wanted));
      if (typed === wanted) return { heading, options: found };
      const asTyped = new Set(found.filter(({ label }) => label.toLowerCase().includes(typed)));
      return { heading, options: [...asTyped, ...found.filter((option) => !asTyped.has(option))] };
    })
    .filter(({ options }) => options.length > 0);
}

const isFree = ({ isDisabled }: DropdownOption) => !isDisabled;

/** What an opening list highlights: the chosen option, else the first; -1 for none. */
export function firstHighlight(options: readonly DropdownOption[], chosen?: DropdownValue): number {
  const wanted = options.findIndex((option) => option.value === chosen && isFree(option));
  return wanted < 0 ? options.findIndex(isFree) : wanted;
}

/**
 * Where a key takes the highlight: past disabled options, not round at the ends. Undefined when the
 * key isn't one for that.
 */
export function moveHighlight(
  options: readonly DropdownOption[],
  highlighted: number,
  key: string,
): number | undefined {
  // The pointer can highlight a disabled option; from there the way begins at an end.
  const isOnWay = options[highlighted]?.isDisabled === false;
  const [before, after] = isOnWay ? [highlighted, highlighted] : [-1, options.length];
  const moves: Record<string, () => number> = {
    Home: () => options.findIndex(isFree),
    End: () => options.findLastIndex(isFree),
    ArrowDown: () => options.findIndex((option, at) => at > before && isFree(option)),
    ArrowUp: () => options.findLastIndex((option, at) => at < after && isFree(option)),
  };
  const target = moves[key]?.();
  return target === -1 ? highlighted : target;
}
