import type { AccountRecord } from '@common/accounts/records';

export type DragKind = 'move' | 'resize-top' | 'resize-bottom';

/** The entry that is being dragged, with the times it would get now. */
export interface DragState {
  id: string;
  kind: DragKind;
  startTs: number;
  endTs: number;
  minutes: number;
}

/** The times to show for an entry until the service's own are there. */
export interface DragOverride {
  startTs: number;
  endTs: number;
  /** Of time logs. */
  minutes?: number;
  saving: boolean;
}

/** The delete control of a time block. */
export interface DeleteAction {
  shown: boolean;
  enabled: boolean;
  /** It deletes the block's time log, not the block. */
  logged: boolean;
  label: string;
}

export interface DragOptions {
  /** When the day shown begins; null while there is none. */
  getDayStartTs: () => number | null;
  getAccount: () => AccountRecord | null;
}
