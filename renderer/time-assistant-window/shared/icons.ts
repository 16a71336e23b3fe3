import { lineIcon } from '@shared/kit/icons/icon';

/* Beside the kit's icons, those that only this page draws. */

export const IconBolt = lineIcon('M13 3 5.5 13.5H11L10 21l8.5-11H13z', 14);
export const IconCollapse = lineIcon('M20 12H8M13 7l-5 5 5 5M4 5v14', 14);
export const IconExpand = lineIcon('M4 12h12M11 7l5 5-5 5M20 5v14', 14);
export const IconMerge = lineIcon(
  'M6 4v4a4 4 0 0 0 4 4h8M6 20v-4a4 4 0 0 1 4-4M15 8.5l3.5 3.5-3.5 3.5',
  16,
);
export const IconSplit = lineIcon(
  'M18 4l-8.5 11M6 4l8.5 11M7 14.5a2.75 2.75 0 1 0 0 5.5 2.75 2.75 0 0 0 0-5.5M17 14.5a2.75 2.75 0 1 0 0 5.5 2.75 2.75 0 0 0 0-5.5',
  16,
);
export const IconHide = lineIcon(
  'M4 4l16 16M10 6.2A9 9 0 0 1 12 6c5 0 8 4 9 6a14 14 0 0 1-2.7 3.5M6.5 7.7A14 14 0 0 0 3 12c1 2 4 6 9 6a9 9 0 0 0 4-.9M10 10.2a2.75 2.75 0 0 0 3.8 3.8',
  16,
);
export const IconProject = lineIcon(
  'M4 7.5A1.5 1.5 0 0 1 5.5 6h4l2 2h7A1.5 1.5 0 0 1 20 9.5v7a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 16.5z',
  16,
);
export const IconTask = lineIcon(
  'M6 4h12a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2M8 12l2.7 2.7L16 9.5',
  12,
);
export const IconVideo = lineIcon(
  'M4.5 7h9A1.5 1.5 0 0 1 15 8.5v7a1.5 1.5 0 0 1-1.5 1.5h-9A1.5 1.5 0 0 1 3 15.5v-7A1.5 1.5 0 0 1 4.5 7M15 11l6-3.5v9L15 13',
  12,
);
export const IconPhone = lineIcon(
  'M6 3.5h2.5L10 8 8 9.5a12 12 0 0 0 6.5 6.5L16 14l4.5 1.5V18a2.5 2.5 0 0 1-2.5 2.5A15.5 15.5 0 0 1 3.5 6 2.5 2.5 0 0 1 6 3.5',
  12,
);
export const IconPlace = lineIcon(
  'M12 21s6.5-5.8 6.5-11A6.5 6.5 0 0 0 5.5 10c0 5.2 6.5 11 6.5 11M12 7.75a2.25 2.25 0 1 0 0 4.5 2.25 2.25 0 0 0 0-4.5',
  12,
);
export const IconHoliday = lineIcon(
  'M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8M12 3v1.5M12 19.5V21M3 12h1.5M19.5 12H21M5.6 5.6l1 1M17.4 17.4l1 1M18.4 5.6l-1 1M6.6 17.4l-1 1',
  12,
);
/** Time blocks. */
export const IconHeadset = lineIcon(
  'M4.5 14v-2a7.5 7.5 0 0 1 15 0v2M4.5 14h2.5v5H6a1.5 1.5 0 0 1-1.5-1.5zM19.5 14H17v5h1a1.5 1.5 0 0 0 1.5-1.5z',
  16,
);
