import { isRecord } from '@common/values/is-record';
import { onBeforeUnmount, ref } from 'vue';

const MIN_WIDTH = 50;
const UNKNOWN_WIDTH = 100;

/** Widths in pixels, by column. */
type Widths = Record<string, number>;

function storedWidths(storageKey: string): Widths {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '{}');
    if (!isRecord(stored)) return {};
    const widths = Object.entries(stored).filter(
      (entry): entry is [string, number] => typeof entry[1] === 'number' && entry[1] >= MIN_WIDTH,
    );
    return Object.fromEntries(widths);
  } catch (error) {
    console.error('Error loading column widths:', error);
    return {};
  }
}

/** Widths of a list's columns that people drag, kept in this window's storage. */
export function useColumnResize(storageKey: string, defaults: Readonly<Widths>) {
  const columnWidths = ref<Widths>({ ...defaults, ...storedWidths(storageKey) });
  const resizing = ref<string | null>(null);
  let drag: AbortController | undefined;

  const getColumnWidth = (column: string): number | undefined => columnWidths.value[column];

  function startResize(column: string, event: MouseEvent): void {
    event.preventDefault();
    endResize();
    const startX = event.clientX;
    const startWidth = getColumnWidth(column) ?? UNKNOWN_WIDTH;
    resizing.value = column;
    drag = new AbortController();
    const { signal } = drag;
    const move = ({ clientX }: MouseEvent): void => {
      columnWidths.value[column] = Math.max(MIN_WIDTH, startWidth + clientX - startX);
    };
    window.addEventListener('mousemove', move, { signal });
    window.addEventListener('mouseup', endResize, { signal });
    document.documentElement.classList.add('resizing-column');
  }

  function endResize(): void {
    if (!drag) return;
    drag.abort();
    drag = undefined;
    resizing.value = null;
    document.documentElement.classList.remove('resizing-column');
    try {
      localStorage.setItem(storageKey, JSON.stringify(columnWidths.value));
    } catch (error) {
      console.error('Error saving column widths:', error);
    }
  }

  onBeforeUnmount(endResize);

  return {
    columnWidths,
    resizing,
    startResize,
    getColumnWidth,
    getColumnStyle(column: string): { width?: string } {
      const width = getColumnWidth(column);
      return width === undefined ? {} : { width: `${width}px` };
    },
  };
}
