import { lineIcon } from '@shared/kit/icons/icon';

/** A small window in the corner of a large one. */
export const IconCompact = lineIcon('M20 10V5H4v14h6M13 13h7v6h-7z');
