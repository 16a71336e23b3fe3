/**
 * The second click of a double click: it means what has just gone, not what is under the pointer in its
 * place.
 */
export const isSecondClick = ({ detail }: MouseEvent): boolean => detail === 2;
