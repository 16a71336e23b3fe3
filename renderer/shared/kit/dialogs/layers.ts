/*
 * How the layers of a page know of each other: a dialog's layer has the class "modal-overlay", an
 * alert the attribute "data-alert-modal", and the floating layer of a picker "data-picker-layer".
 */
const DIALOG = '.modal-overlay';
const ALERT = '[data-alert-modal]';
const PICKER = '[data-picker-layer]';

/** Shortcuts of a whole page stand aside while this holds. */
export function isModalOpen(): boolean {
  return document.querySelector(`${DIALOG}, ${ALERT}`) !== null;
}

export function isAlertOpen(): boolean {
  return document.querySelector(ALERT) !== null;
}

/** The dialog layer that was drawn last, and so lies above the others. */
export function topmostDialogLayer(): Element | undefined {
  return [...document.querySelectorAll(DIALOG)].at(-1);
}

export function openPickerLayers(): Set<Element> {
  return new Set(document.querySelectorAll(PICKER));
}

export function pickerLayerOf(target: EventTarget | null): Element | null {
  return target instanceof Element ? target.closest(PICKER) : null;
}
