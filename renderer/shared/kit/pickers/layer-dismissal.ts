import { isAlertOpen, pickerLayerOf } from '../dialogs/layers';

/** The place that a layer belongs to: an element, or anything with a place on the page. */
export type LayerAnchor = Pick<Element, 'getBoundingClientRect'>;

/** The open layers that Escape closes, the topmost one last. */
const escapeLayers: HTMLElement[] = [];

/**
 * Escape closes the topmost layer before the dialog or window below hears of it. Only an alert
 * comes first.
 */
export function takeEscape(layer: HTMLElement, signal: AbortSignal, close: () => void): void {
  escapeLayers.push(layer);
  signal.addEventListener('abort', () => escapeLayers.splice(escapeLayers.indexOf(layer), 1));
  window.addEventListener(
    'keydown',
    (event) => {
      const isOthers = event.defaultPrevented || isAlertOpen() || escapeLayers.at(-1) !== layer;
      if (event.key !== 'Escape' || event.isComposing || isOthers) return;
      event.preventDefault();
      event.stopPropagation();
      // A held key closes one layer.
      if (!event.repeat) close();
    },
    { signal, capture: true },
  );
}

/** Whether a click leaves the layer: not one on its anchor, nor in a layer that opened from it. */
export function isOutside(
  { target }: Event,
  layer: HTMLElement,
  anchor: LayerAnchor | null,
): boolean {
  if (!(target instanceof Element)) return true;
  // A click on a label goes on to its control.
  const pressed = target.closest('label')?.control ?? target;
  if (anchor instanceof Element && anchor.contains(pressed)) return false;
  const pressedLayer = pickerLayerOf(target);
  if (!pressedLayer) return true;
  const isAbove = layer.compareDocumentPosition(pressedLayer) & Node.DOCUMENT_POSITION_FOLLOWING;
  return pressedLayer !== layer && !isAbove;
}
