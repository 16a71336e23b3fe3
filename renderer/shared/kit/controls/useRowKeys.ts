import { ref } from 'vue';
import { moveFocusAlong } from './arrow-keys';

type Control = HTMLButtonElement | HTMLInputElement;

/**
 * The keyboard of a list whose rows hold buttons: the Tab key finds those of one row, Up and Down the
 * same button of its neighbours. The rows are its items, also under headings.
 */
export function useRowKeys() {
  const current = ref(0);

  const rowsOf = ({ currentTarget }: Event): Control[][] =>
    currentTarget instanceof HTMLElement
      ? [...currentTarget.querySelectorAll('li')].map((row) => [
          ...row.querySelectorAll<Control>('button, input'),
        ])
      : [];

  const placeIn = (rows: readonly Control[][]): number =>
    rows.findIndex((controls) => controls.some((one) => one === document.activeElement));

  return {
    tabIndexOf: (row: number, rowCount: number): 0 | -1 =>
      row === Math.min(current.value, rowCount - 1) ? 0 : -1,

    noteFocus(event: FocusEvent): void {
      current.value = Math.max(0, placeIn(rowsOf(event)));
    },

    moveFocus(event: KeyboardEvent): void {
      const rows = rowsOf(event);
      const focused = rows[placeIn(rows)] ?? [];
      const column = focused.findIndex((control) => control === document.activeElement);
      const stops = rows.flatMap((controls) => {
        const same = controls[column];
        return (same && !same.disabled ? same : controls.find((one) => !one.disabled)) ?? [];
      });
      if (column >= 0) moveFocusAlong('vertical', event, stops);
    },
  };
}
