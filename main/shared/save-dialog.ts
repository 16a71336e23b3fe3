import type { SaveDialogOptions } from 'electron';

/** Belongs into the options of every save dialog: Linux replaces the chosen file unasked without it. */
export const ASKS_BEFORE_REPLACING: Pick<SaveDialogOptions, 'properties'> = {
  properties: ['showOverwriteConfirmation'],
};
