import { isSubmitCombination, isSubmitShortcut } from '@common/keys/submit-shortcut';
import { keepTabInside } from './dialog-focus';
import { isAlertOpen, openPickerLayers, pickerLayerOf, topmostDialogLayer } from './layers';
import { isMacPlatform } from './platform';

interface DialogKeys {
  /** The dialog's own layer, while it is drawn. */
  layer: () => HTMLElement | null;
  box: () => HTMLElement | null;
  blockEscape: () => boolean;
  close: () => void;
  submit: () => void;
}

/**
 * The keyboard of an open dialog: Escape closes the topmost one, the submit shortcut belongs to it,
 * and Tab stays in it.
 * `listen` takes the keys until the signal ends; `handleSubmitKeys` is for presses inside the layer.
 */
export function useDialogKeys({ layer, box, blockEscape, close, submit }: DialogKeys) {
  const isTopmost = () => layer() !== null && topmostDialogLayer() === layer();

  function handleEscape(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.key !== 'Escape' || blockEscape() || !isTopmost()) return;
    // With signs being composed, it takes those back.
    if (event.isComposing) return;
    event.preventDefault();
    // A held key closes one layer.
    if (!event.repeat) close();
  }

  function handleTab(event: KeyboardEvent): void {
    const boxElement = box();
    const isOthers = event.defaultPrevented || isAlertOpen() || pickerLayerOf(event.target);
    if (event.key === 'Tab' && boxElement && !isOthers && isTopmost()) {
      keepTabInside(event, boxElement);
    }
  }

  function handleSubmitKeys(event: KeyboardEvent): void {
    const isMac = isMacPlatform();
    if (!isSubmitCombination(event, isMac) || !isTopmost()) return;
    const unhandled = isSubmitShortcut(event, isMac);
    // The page behind must not see the press, whether it submits here or not.
    event.preventDefault();
    event.stopPropagation();
    if (unhandled && !event.repeat && !isAlertOpen() && !pickerLayerOf(event.target)) submit();
  }

  function listen(signal: AbortSignal): void {
    const pickersBefore = openPickerLayers();
    const isInOwnPicker = ({ target }: Event) => {
      const picker = pickerLayerOf(target);
      return picker !== null && !pickersBefore.has(picker);
    };
    const isInLayer = ({ target }: Event) => target instanceof Node && layer()?.contains(target);

    window.addEventListener('keydown', handleEscape, { signal });
    window.addEventListener('keydown', handleTab, { signal });
    // With the focus outside (on the page's body, say) the dialog comes before the page's handlers…
    window.addEventListener(
      'keydown',
      (event) => {
        if (!isInLayer(event) && !isInOwnPicker(event)) handleSubmitKeys(event);
      },
      { signal, capture: true },
    );
    // …and in a picker that was opened from the dialog it comes after the picker's.
    document.addEventListener(
      'keydown',
      (event) => {
        if (!isInLayer(event) && isInOwnPicker(event)) handleSubmitKeys(event);
      },
      { signal },
    );
  }

  return { listen, handleSubmitKeys, isTopmost };
}
