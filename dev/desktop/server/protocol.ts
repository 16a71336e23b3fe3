import type { DesktopChange } from '../controls';

/** What the driver and the view send. Each message is one JSON text. */
export type ClientMessage =
  | { type: 'run'; id: number; control: string; args: unknown[] }
  /** Wants the picture of a page from now on, under a number of the client's choice. */
  | { type: 'watch'; stream: number; targetId: string }
  | { type: 'unwatch'; stream: number }
  /** A frame was drawn, so the next one may come. */
  | { type: 'drawn'; stream: number; frame: number }
  /** Asks what lies under the pointer. */
  | { type: 'probe'; id: number; place: PagePlace }
  /**
   * Chooses in the field at a place: an entry of its list by number, or a value. Chromium's pop-ups
   * for them are in no picture.
   */
  | { type: 'choose'; id: number; place: PagePlace; choice: number | string };

/** A place as a share of the page's width and height, since a zoomed page counts other pixels. */
export interface PagePlace {
  targetId: string;
  x: number;
  y: number;
}

export type ServerMessage =
  | { type: 'result'; id: number; result: unknown }
  | { type: 'error'; id: number; message: string }
  | { type: 'change'; change: DesktopChange };

/** What a page has under the pointer. */
export interface PointerPlace {
  cursor: string;
  /** The page wants its window to be dragged here (`-webkit-app-region`). */
  drags: boolean;
  title: string;
  /** The entries of the list that a press here opens. */
  choices?: { label: string; disabled: boolean; selected: boolean }[];
  /** What a press here opens for a date, a time or a colour. */
  picker?: PagePicker;
  /** Where the field lies that opens one of these, as shares of the page. */
  field?: { x: number; y: number; width: number; height: number };
}

export interface PagePicker {
  type: string;
  value: string;
  min: string;
  max: string;
  step: string;
}

/** A frame travels as binary: stream and frame number, four bytes each, then a PNG file. */
export const FRAME_HEADER = 8;
