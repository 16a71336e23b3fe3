import type { ActivitySession } from '@common/time-assistant/records/activity';
import { computed, reactive, ref, type ComputedRef, type Ref } from 'vue';
import { dragColumn } from '../../shared/column-drag';

/** Of an app in the activity strip. */
const LANE_PX = 32;
const AUTOMATIC_STRIP = { space: 16, min: 128, max: 320 };
const COLLAPSED_PX = 40;
/** In a narrow window the canvas scrolls sideways before logged time gets less. */
const LEAST_LOGGED_PX = 200;
/** Of the hours, under which the columns scroll. */
export const HOURS_PX = 64;
/** Logged time stays in view as long as that much is left for the columns that scroll under it. */
const LEAST_REST_PX = 200;
export const LEAST_HOLDING_PX = HOURS_PX + LEAST_REST_PX + LEAST_LOGGED_PX;

/** What logged time takes of a canvas of that width while the other columns are looked at. */
export const heldLoggedWidth = (width: number): number =>
  width < LEAST_HOLDING_PX ? 0 : LEAST_LOGGED_PX;

const COLUMNS = {
  strip: { width: null, min: 60, max: 1200 },
  apps: { width: 380, min: 200, max: 800 },
  calendar: { width: 280, min: 150, max: 500 },
  suggested: { width: 400, min: 300, max: 700 },
} as const;

export type ResizableColumn = keyof typeof COLUMNS;
type CollapsibleColumn = Exclude<ResizableColumn, 'suggested'>;

const widthKey = (name: ResizableColumn) => `timeAssistant.${name}Width`;
const expandedKey = (name: CollapsibleColumn) => `timeAssistant.${name}Expanded`;

function read(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

function keep(key: string, value: unknown): void {
  try {
    localStorage.setItem(key, String(value));
  } catch {
    // It holds until the page is closed.
  }
}

function storedWidth(name: ResizableColumn): number | null {
  const width = Number.parseInt(read(widthKey(name)) ?? '', 10);
  return width > 0 ? width : COLUMNS[name].width;
}

interface ColumnsInputs {
  sessions: () => readonly ActivitySession[];
  /** Where the hours stand, in pixels. */
  gutterWidth: number;
}

export interface TimelineColumns {
  stripExpanded: Readonly<Ref<boolean>>;
  appsExpanded: Readonly<Ref<boolean>>;
  calendarExpanded: Readonly<Ref<boolean>>;
  toggleStrip(): void;
  toggleApps(): void;
  toggleCalendar(): void;
  /** In pixels, as they are shown. */
  stripWidth: ComputedRef<number>;
  appsWidth: ComputedRef<number>;
  /** Where the Apps column begins. */
  appsLeft: ComputedRef<number>;
  calendarWidth: ComputedRef<number>;
  suggestedWidth: ComputedRef<number>;
  /** The template that heads, all-day row and canvas share. */
  gridColumns: ComputedRef<string>;
  /** Below it the canvas scrolls sideways. */
  leastWidth: ComputedRef<number>;
  onResizeStart(column: ResizableColumn, press: MouseEvent): void;
}

/** How wide the columns are and which are collapsed, as the person left them. */
export function useTimelineColumns({ sessions, gutterWidth }: ColumnsInputs): TimelineColumns {
  const widths = reactive({
    strip: storedWidth('strip'),
    apps: storedWidth('apps'),
    calendar: storedWidth('calendar'),
    suggested: storedWidth('suggested'),
  });
  const isExpanded = {
    strip: ref(read(expandedKey('strip')) !== 'false'),
    apps: ref(read(expandedKey('apps')) !== 'false'),
    calendar: ref(read(expandedKey('calendar')) !== 'false'),
  };

  const automaticStripWidth = computed(() => {
    const { space, min, max } = AUTOMATIC_STRIP;
    const apps = new Set(sessions().map(({ appId }) => appId)).size;
    return Math.min(max, Math.max(min, LANE_PX * apps + space));
  });
  const fullWidth = (name: ResizableColumn): number => widths[name] ?? automaticStripWidth.value;
  const shownWidth = (name: CollapsibleColumn) =>
    computed(() => (isExpanded[name].value ? fullWidth(name) : COLLAPSED_PX));

  const stripWidth = shownWidth('strip');
  const appsWidth = shownWidth('apps');
  const calendarWidth = shownWidth('calendar');
  const fixedWidths = computed(() => [
    gutterWidth,
    stripWidth.value,
    appsWidth.value,
    calendarWidth.value,
  ]);

  const toggle = (name: CollapsibleColumn) => (): void => {
    const expanded = isExpanded[name];
    expanded.value = !expanded.value;
    keep(expandedKey(name), expanded.value);
  };

  return {
    stripExpanded: isExpanded.strip,
    appsExpanded: isExpanded.apps,
    calendarExpanded: isExpanded.calendar,
    toggleStrip: toggle('strip'),
    toggleApps: toggle('apps'),
    toggleCalendar: toggle('calendar'),
    stripWidth,
    appsWidth,
    appsLeft: computed(() => gutterWidth + stripWidth.value),
    calendarWidth,
    suggestedWidth: computed(() => fullWidth('suggested')),
    gridColumns: computed(() => {
      const fixed = fixedWidths.value.map((width) => `${width}px`).join(' ');
      return `${fixed} minmax(${LEAST_LOGGED_PX}px, 1fr)`;
    }),
    leastWidth: computed(() =>
      fixedWidths.value.reduce((sum, width) => sum + width, LEAST_LOGGED_PX),
    ),
    onResizeStart(name, press) {
      const { min, max } = COLUMNS[name];
      dragColumn(press, {
        width: fullWidth(name),
        min,
        max,
        isLeftEdge: name === 'suggested',
        onWidth: (width) => (widths[name] = Math.round(width)),
        onEnd: () => keep(widthKey(name), fullWidth(name)),
      });
    },
  };
}
