import { lineIcon } from '@shared/kit/icons/icon';

export const IconBold = lineIcon(
  'M7.5 5h5.25a3.5 3.5 0 0 1 0 7H7.5ZM7.5 12h6.25a3.5 3.5 0 0 1 0 7H7.5Z',
);
export const IconItalic = lineIcon('M10 5h7M7 19h7M14 5l-4 14');
export const IconStrikethrough = lineIcon(
  'M4 12h16M16.5 8A3.5 3.5 0 0 0 13 5h-2a3.5 3.5 0 0 0-3.5 3.5c0 1.6 1 2.7 2.6 3.5M7.5 16a3.5 3.5 0 0 0 3.5 3h2a3.5 3.5 0 0 0 3.5-3.5c0-1.5-.8-2.7-2-3.5',
);
export const IconBulletList = lineIcon(
  'M9.5 6H20M9.5 12H20M9.5 18H20M4.75 6v.01M4.75 12v.01M4.75 18v.01',
);
export const IconNumberedList = lineIcon(
  'M10 6h10M10 12h10M10 18h10M4 5l1.25-.75v4M3.9 15.6c.3-.7 1-1.1 1.7-.9.8.2 1.1 1.1.6 1.8L4 19.25h2.6',
);
export const IconTaskList = lineIcon(
  'M11.5 7H20M11.5 17H20M3.75 7l1.6 1.6L8.5 5.5M3.75 17l1.6 1.6 3.15-3.1',
);
export const IconCode = lineIcon('M8.5 7.5 4 12l4.5 4.5M15.5 7.5 20 12l-4.5 4.5');
export const IconBlockquote = lineIcon('M4.5 5v14M9 8h10.5M9 12h10.5M9 16h7');
export const IconHorizontalRule = lineIcon('M4 12h16');
export const IconLink = lineIcon(
  'M10.2 13.8a3.6 3.6 0 0 0 5.1 0l3.2-3.2a3.6 3.6 0 0 0-5.1-5.1l-1.2 1.2M13.8 10.2a3.6 3.6 0 0 0-5.1 0l-3.2 3.2a3.6 3.6 0 0 0 5.1 5.1l1.2-1.2',
);
export const IconImage = lineIcon(
  'M6 4.5h12A1.5 1.5 0 0 1 19.5 6v12a1.5 1.5 0 0 1-1.5 1.5H6A1.5 1.5 0 0 1 4.5 18V6A1.5 1.5 0 0 1 6 4.5M5 17l4.25-4.5 3 3 2.5-2.25L19 17M14.75 9v.01',
);
export const IconUndo = lineIcon('M8.5 5 4.5 9l4 4M4.5 9h9.25a5.25 5.25 0 0 1 0 10.5H9');
export const IconRedo = lineIcon('M15.5 5l4 4-4 4M19.5 9h-9.25a5.25 5.25 0 0 0 0 10.5H15');
export const IconUpload = lineIcon(
  'M12 15.5v-10M8 9l4-4 4 4M4.5 15.5v2A1.5 1.5 0 0 0 6 19h12a1.5 1.5 0 0 0 1.5-1.5v-2',
);
