import { lineIcon, solidIcon } from './icon';

export type { Icon } from './icon';

const RING = 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18';
const DISC = 'M12 2a10 10 0 1 0 0 20 10 10 0 0 0 0-20Z';
const FLAG = 'M5.5 21V4.5h12l-2.25 4.25L17.5 13h-12';
const STAR = 'm12 3.5 2.6 5.4 5.9.8-4.3 4.1 1 5.9-5.2-2.8-5.2 2.8 1-5.9-4.3-4.1 5.9-.8Z';

/* Messages by tone: filled in alerts… */
export const IconAlert = solidIcon(
  `${DISC}M10.75 7.5a1.25 1.25 0 1 1 2.5 0 1.25 1.25 0 0 1-2.5 0ZM12 10.25a1 1 0 0 1 1 1v5.25a1 1 0 0 1-2 0v-5.25a1 1 0 0 1 1-1Z`,
);
export const IconSuccess = solidIcon(
  `${DISC}M16.9 8.35a1 1 0 0 1 .05 1.4l-5.6 6.1a1 1 0 0 1-1.45.02L7.1 13.03a1 1 0 1 1 1.42-1.4l2.06 2.08 4.9-5.32a1 1 0 0 1 1.42-.04Z`,
);
export const IconError = solidIcon(
  `${DISC}M8.11 8.11a1 1 0 0 1 1.42 0L12 10.58l2.47-2.47a1 1 0 1 1 1.42 1.42L13.42 12l2.47 2.47a1 1 0 0 1-1.42 1.42L12 13.42l-2.47 2.47a1 1 0 0 1-1.42-1.42L10.58 12 8.11 9.53a1 1 0 0 1 0-1.42Z`,
);
export const IconWarning = solidIcon(
  'M10.1 3.6a2.2 2.2 0 0 1 3.8 0l8 13.9a2.2 2.2 0 0 1-1.9 3.3H4a2.2 2.2 0 0 1-1.9-3.3ZM12 8a1 1 0 0 1 1 1v4.5a1 1 0 0 1-2 0V9a1 1 0 0 1 1-1ZM10.75 16.75a1.25 1.25 0 1 1 2.5 0 1.25 1.25 0 0 1-2.5 0Z',
);

/* …and drawn in lines elsewhere. */
export const IconInfoLine = lineIcon(`${RING}M12 11v5.5M12 7.75v.01`);
export const IconSuccessLine = lineIcon(`${RING}M8 12.4l2.7 2.7L16 9.6`);
export const IconErrorLine = lineIcon(`${RING}M9 9l6 6M15 9l-6 6`);
export const IconWarningLine = lineIcon(
  'M10.4 4.4 2.9 17.5a1.85 1.85 0 0 0 1.6 2.75h15a1.85 1.85 0 0 0 1.6-2.75L13.6 4.4a1.85 1.85 0 0 0-3.2 0M12 9.25v4.5M12 16.75v.01',
);
export const IconDownloading = lineIcon(`${RING}M12 7.5v9M8.25 12.75 12 16.5l3.75-3.75`);
export const IconUploading = lineIcon(`${RING}M12 16.5v-9M8.25 11.25 12 7.5l3.75 3.75`);
export const IconQuestionLine = lineIcon(
  `${RING}M9.4 9.3a2.7 2.7 0 0 1 5.2.9c0 1.8-2.6 2.1-2.6 3.8M12 16.75v.01`,
);

/* Actions. */
export const IconClose = lineIcon('M6 6l12 12M18 6 6 18');
export const IconPlus = lineIcon('M12 5v14M5 12h14');
export const IconCheck = lineIcon('M5 12.75 9.75 17.5 19 7');
export const IconSearch = lineIcon('M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13M20 20l-4.9-4.9');
export const IconEdit = lineIcon('M4.5 19.5l1-4L16 5a2.1 2.1 0 0 1 3 3L8.5 18.5zM14 7l3 3');
export const IconTrash = lineIcon(
  'M4.5 7h15M9 7V5.25A1.25 1.25 0 0 1 10.25 4h3.5A1.25 1.25 0 0 1 15 5.25V7M6.5 7l.7 11.6A1.5 1.5 0 0 0 8.7 20h6.6a1.5 1.5 0 0 0 1.5-1.4L17.5 7M10 11v5M14 11v5',
);
export const IconCopy = lineIcon(
  'M10 9h8.5A1.5 1.5 0 0 1 20 10.5V19a1.5 1.5 0 0 1-1.5 1.5H10A1.5 1.5 0 0 1 8.5 19v-8.5A1.5 1.5 0 0 1 10 9M8.5 15h-3A1.5 1.5 0 0 1 4 13.5V5a1.5 1.5 0 0 1 1.5-1.5H14A1.5 1.5 0 0 1 15.5 5v4',
);
export const IconRefresh = lineIcon('M19.5 12a7.5 7.5 0 1 1-2.2-5.3L19.5 9M19.5 4v5h-5');
export const IconPlay = solidIcon(
  'M6 3.9a1 1 0 0 1 1.5-.87l13 7.6a1.6 1.6 0 0 1 0 2.74l-13 7.6A1 1 0 0 1 6 20.1Z',
  16,
);
export const IconPause = solidIcon(
  'M6.5 3.5h2A1.5 1.5 0 0 1 10 5v14a1.5 1.5 0 0 1-1.5 1.5h-2A1.5 1.5 0 0 1 5 19V5a1.5 1.5 0 0 1 1.5-1.5ZM15.5 3.5h2A1.5 1.5 0 0 1 19 5v14a1.5 1.5 0 0 1-1.5 1.5h-2A1.5 1.5 0 0 1 14 19V5a1.5 1.5 0 0 1 1.5-1.5Z',
  16,
);

/* Directions. */
export const IconChevronDown = lineIcon('M6 9.5l6 6 6-6');
export const IconBack = lineIcon('M14.5 6l-6 6 6 6', 16);
export const IconForward = lineIcon('M9.5 6l6 6-6 6', 16);
export const IconMoreHorizontal = solidIcon(
  'M3.25 12a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 0 1-3.5 0ZM10.25 12a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 0 1-3.5 0ZM17.25 12a1.75 1.75 0 1 1 3.5 0 1.75 1.75 0 0 1-3.5 0Z',
  16,
);

/* Things. */
export const IconCalendar = lineIcon(
  'M5.5 5.5h13A1.5 1.5 0 0 1 20 7v11.5a1.5 1.5 0 0 1-1.5 1.5h-13A1.5 1.5 0 0 1 4 18.5V7a1.5 1.5 0 0 1 1.5-1.5M4 10h16M8.5 3.5v4M15.5 3.5v4',
  14,
);
export const IconClock = lineIcon(`${RING}M12 7v5.25l3.5 2`);
export const IconTimer = lineIcon(
  'M12 6a7.5 7.5 0 1 0 0 15 7.5 7.5 0 0 0 0-15M12 10v3.5M9.5 2.75h5',
);
export const IconTimeAssistant = lineIcon(
  'M10 4.5 11.9 10l5.6 2-5.6 2L10 19.5 8.1 14l-5.6-2 5.6-2zM19 3v4.5M16.75 5.25h4.5M19 17v4M17 19h4',
);
/** Marks what the AI does. */
export const IconSparkle = solidIcon(
  'M11 3.5a.8.8 0 0 1 .76.55l1.3 4a4.5 4.5 0 0 0 2.89 2.89l4 1.3a.8.8 0 0 1 0 1.52l-4 1.3a4.5 4.5 0 0 0-2.89 2.89l-1.3 4a.8.8 0 0 1-1.52 0l-1.3-4a4.5 4.5 0 0 0-2.89-2.89l-4-1.3a.8.8 0 0 1 0-1.52l4-1.3a4.5 4.5 0 0 0 2.89-2.89l1.3-4A.8.8 0 0 1 11 3.5ZM19 2a.6.6 0 0 1 .57.41l.35 1.08a1.2 1.2 0 0 0 .77.77l1.08.35a.6.6 0 0 1 0 1.14l-1.08.35a1.2 1.2 0 0 0-.77.77l-.35 1.08a.6.6 0 0 1-1.14 0l-.35-1.08a1.2 1.2 0 0 0-.77-.77l-1.08-.35a.6.6 0 0 1 0-1.14l1.08-.35a1.2 1.2 0 0 0 .77-.77l.35-1.08A.6.6 0 0 1 19 2Z',
  16,
);
export const IconPeople = lineIcon(
  'M9 4.5a3.5 3.5 0 1 0 0 7 3.5 3.5 0 0 0 0-7M2.5 19.5a6.5 5 0 0 1 13 0M15.5 4.75a3.5 3.5 0 0 1 0 6.5M18 14.9a6.5 5 0 0 1 3.5 4.6',
);
export const IconStar = lineIcon(STAR);
export const IconStarFilled = solidIcon(STAR);
export const IconUser = lineIcon('M12 4a4 4 0 1 0 0 8 4 4 0 0 0 0-8M4.5 20a7.5 5.5 0 0 1 15 0');
export const IconBrowser = lineIcon(
  'M5 4.5h14a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-11a2 2 0 0 1 2-2M3 9h18M6 6.75v.01M8.5 6.75v.01',
);
export const IconEditDocument = lineIcon(
  'M19 9V8.5L13.5 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h3M13.5 3v5.5H19M13.5 21l.6-2.7 5.2-5.2a1.5 1.5 0 0 1 2.1 2.1l-5.2 5.2z',
);
export const IconDocument = lineIcon(
  'M13.5 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V8.5zM13.5 3v5.5H19M8.5 13h7M8.5 16.5h5',
);
export const IconFlag = lineIcon(FLAG);
export const IconFlagFilled = solidIcon(
  'M5.5 3.75a.75.75 0 0 0-.75.75V21a.75.75 0 0 0 1.5 0v-7.25H17.5a.75.75 0 0 0 .66-1.1l-2.06-3.9 2.06-3.9a.75.75 0 0 0-.66-1.1Z',
);
export const IconTag = lineIcon(
  'M4 5.5A1.5 1.5 0 0 1 5.5 4h6.4a2 2 0 0 1 1.4.6l6.6 6.6a1.6 1.6 0 0 1 0 2.3l-6.4 6.4a1.6 1.6 0 0 1-2.3 0l-6.6-6.6a2 2 0 0 1-.6-1.4zM8.25 8.25v.01',
);
export const IconPaperclip = lineIcon(
  'M19.5 11.5 11.9 19.1a4.6 4.6 0 0 1-6.5-6.5l8-8a3.1 3.1 0 0 1 4.4 4.4l-7.9 7.9a1.55 1.55 0 0 1-2.2-2.2l7-7',
  16,
);
export const IconHourglass = lineIcon(
  'M6 3.5h12M6 20.5h12M7.5 3.5v3.25c0 2.5 4.5 3.25 4.5 5.25s-4.5 2.75-4.5 5.25v3.25M16.5 3.5v3.25c0 2.5-4.5 3.25-4.5 5.25s4.5 2.75 4.5 5.25v3.25',
);
export const IconNotebook = lineIcon(
  'M7.5 3.5h10a1.5 1.5 0 0 1 1.5 1.5v14a1.5 1.5 0 0 1-1.5 1.5h-10A1.5 1.5 0 0 1 6 19V5a1.5 1.5 0 0 1 1.5-1.5M4 8h4M4 12h4M4 16h4M11.5 8h4M11.5 11.5h4',
);
export const IconExport = lineIcon(
  'M12 14.5V4M8 7.5 12 3.5l4 4M5 12.5V18a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-5.5',
);
export const IconArchive = lineIcon(
  'M4.5 4.5h15A1 1 0 0 1 20.5 5.5v3h-17v-3a1 1 0 0 1 1-1M5 8.5V18a1.5 1.5 0 0 0 1.5 1.5h11A1.5 1.5 0 0 0 19 18V8.5M10 12.5h4',
);
export const IconSidebar = lineIcon(
  'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v12a1.5 1.5 0 0 1-1.5 1.5H5A1.5 1.5 0 0 1 3.5 18V6A1.5 1.5 0 0 1 5 4.5M10 4.5v15M5.75 8.5h1.5M5.75 12h1.5',
);
export const IconSync = lineIcon(
  'M7 18.5a4.5 4.5 0 0 1-.6-8.96 6 6 0 0 1 11.5 1.02A4 4 0 0 1 18 18.5M10 20.5v-6M8 16.25l2-2 2 2M14.5 14.5v6M12.5 18.75l2 2 2-2',
);
export const IconMinimize = lineIcon('M4 12h16', 12);
export const IconMaximize = lineIcon('M5 5h14v14H5z', 12);
/** Two squares, one over the other: a maximised window goes back to its size. */
export const IconRestore = lineIcon('M4 9h11v11H4zM9 9V4h11v11h-5', 12);
export const LumivaneIcon = solidIcon(
  'M7 2h10a5 5 0 0 1 5 5v10a5 5 0 0 1-5 5H7a5 5 0 0 1-5-5V7a5 5 0 0 1 5-5ZM9.25 6.25A1.25 1.25 0 0 1 10.5 7.5v7.75h5a1.25 1.25 0 0 1 0 2.5H9.25A1.25 1.25 0 0 1 8 16.5v-9a1.25 1.25 0 0 1 1.25-1.25Z',
);
