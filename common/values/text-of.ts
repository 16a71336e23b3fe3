/** The text that a record from outside should have there; empty when it has something else. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
