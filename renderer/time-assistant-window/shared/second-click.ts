/**
 * The second click of a double click: it means the card that has just gone, not the one that has moved
 * under the pointer.
 */
export const isSecondClick = ({ detail }: MouseEvent): boolean => detail === 2;
