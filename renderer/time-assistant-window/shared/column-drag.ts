interface ColumnDrag {
  /** The column's width when the drag begins. */
  width: number;
  min: number;
  max: number;
  /** The handle is at the column's left edge, so that dragging left widens it. */
  isLeftEdge?: boolean;
  onWidth: (width: number) => void;
  onEnd?: () => void;
}

/** Follows the pointer from the press on a column's edge until it is let go. */
export function dragColumn(press: MouseEvent, drag: ColumnDrag): void {
  const { width, min, max, isLeftEdge, onWidth, onEnd } = drag;
  press.preventDefault();
  press.stopPropagation();
  const { style } = document.body;
  const before = { cursor: style.cursor, userSelect: style.userSelect };
  Object.assign(style, { cursor: 'col-resize', userSelect: 'none' });

  const listeners = new AbortController();
  const { signal } = listeners;
  const move = ({ clientX }: MouseEvent): void => {
    const travel = clientX - press.clientX;
    onWidth(Math.min(max, Math.max(min, width + (isLeftEdge ? -travel : travel))));
  };
  const end = (): void => {
    listeners.abort();
    Object.assign(style, before);
    onEnd?.();
  };
  window.addEventListener('mousemove', move, { signal });
  window.addEventListener('mouseup', end, { signal });
}
