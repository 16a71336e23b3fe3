import { isRecord } from '@common/values/is-record';
import { computed, ref, type ComputedRef, type Ref } from 'vue';
import { dragColumn } from '../shared/column-drag';

const STORAGE_KEY = 'timeAssistant.gridColumns';

/** In pixels. The title has the rest. */
const LIMITS = {
  time: { width: 100, min: 80, max: 160 },
  duration: { width: 80, min: 60, max: 140 },
  app: { width: 120, min: 80, max: 240 },
  project: { width: 200, min: 140, max: 360 },
  confidence: { width: 84, min: 60, max: 130 },
};
const FIXED = { select: 40, chevron: 24, actions: 92 };
/** In a narrower window the grid scrolls sideways. */
const LEAST_TITLE_PX = 140;

export type ResizableColumn = keyof typeof LIMITS;
type Widths = Record<ResizableColumn, number>;

interface GridColumns {
  widths: Readonly<Ref<Widths>>;
  fixed: typeof FIXED;
  /** A column template for the header and every row. */
  gridTemplate: ComputedRef<string>;
  /** Of all columns, in pixels. */
  leastWidth: ComputedRef<number>;
  startResize(column: string, press: MouseEvent): void;
}

const columns = Object.keys(LIMITS) as ResizableColumn[];
const isResizable = (column: string): column is ResizableColumn => Object.hasOwn(LIMITS, column);

function storedWidths(): Widths {
  let stored: unknown;
  try {
    stored = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '');
  } catch {
    // As good as none.
  }
  const widthOf = (column: ResizableColumn): number => {
    const { width, min, max } = LIMITS[column];
    const own = isRecord(stored) ? stored[column] : undefined;
    return typeof own === 'number' ? Math.min(max, Math.max(min, own)) : width;
  };
  return Object.fromEntries(columns.map((column) => [column, widthOf(column)])) as Widths;
}

let shared: GridColumns | undefined;

/** The columns of the grid. The page has one set of them. */
export function useGridColumns(): GridColumns {
  shared ??= createGridColumns();
  return shared;
}

function createGridColumns(): GridColumns {
  const widths = ref(storedWidths());

  function setWidth(column: ResizableColumn, width: number): void {
    widths.value = { ...widths.value, [column]: width };
    try {
      localStorage.setItem(STORAGE_KEY, JSON.stringify(widths.value));
    } catch {
      // They last as long as the page.
    }
  }

  return {
    widths,
    fixed: FIXED,
    gridTemplate: computed(() => {
      const { time, duration, app, project, confidence } = widths.value;
      const { select, chevron, actions } = FIXED;
      const before = [select, chevron, time, duration, app];
      const after = [project, confidence, actions];
      const inPixels = (sizes: number[]) => sizes.map((size) => `${size}px`).join(' ');
      return `${inPixels(before)} minmax(0, 1fr) ${inPixels(after)}`;
    }),
    leastWidth: computed(() =>
      [...Object.values(FIXED), ...Object.values(widths.value)].reduce(
        (sum, width) => sum + width,
        LEAST_TITLE_PX,
      ),
    ),
    startResize(column, press) {
      if (!isResizable(column)) return;
      const { min, max } = LIMITS[column];
      const width = widths.value[column];
      dragColumn(press, { width, min, max, onWidth: (next) => setWidth(column, next) });
    },
  };
}
