import type { Stats } from 'node:fs';

/** The same for a file that nobody has written since. */
export const signatureOf = ({ size, mtimeMs }: Stats): string => `${size}:${mtimeMs}`;
