import type { PaletteIcon } from '@common/tabs/records';
import {
  IconClock,
  IconClose,
  IconCopy,
  IconEdit,
  IconPause,
  IconPeople,
  IconPlay,
  IconPlus,
  IconQuestionLine,
  IconRefresh,
  IconSearch,
  IconSidebar,
  IconSync,
  IconTimeAssistant,
  IconTimer,
  IconUser,
  IconWarningLine,
  type Icon,
} from '@shared/kit/icons';
import { lineIcon } from '@shared/kit/icons/icon';

const PIN = 'M9 3.5h6M10 3.5v6L6.5 14.5h11L14 9.5v-6M12 14.5v6';

export const IconGear = lineIcon(
  'M12 8.75a3.25 3.25 0 1 0 0 6.5 3.25 3.25 0 0 0 0-6.5M10.4 3h3.2l.5 2.6 1.7 1 2.5-.9 1.6 2.8-2 1.7v2l2 1.7-1.6 2.8-2.5-.9-1.7 1-.5 2.6h-3.2l-.5-2.6-1.7-1-2.5.9-1.6-2.8 2-1.7v-2l-2-1.7 1.6-2.8 2.5.9 1.7-1z',
);

const IconPin = lineIcon(PIN);

/** By the names that the main process gives the entries of menus and of the command palette. */
export const COMMAND_ICONS: Readonly<Record<string, Icon> & Record<PaletteIcon, Icon>> = {
  account: IconUser,
  close: IconClose,
  'close-others': lineIcon('M4 4h11v4M4 4v11h4M10.5 10.5l9 9M19.5 10.5l-9 9'),
  'close-tab': IconClose,
  'command-palette': lineIcon('M4.5 6.5l5 5.5-5 5.5M12.5 18h7'),
  'copy-link': lineIcon(
    'M10 14a4 4 0 0 0 5.7 0l3.1-3.1a4 4 0 0 0-5.7-5.7l-1.3 1.3M14 10a4 4 0 0 0-5.7 0l-3.1 3.1a4 4 0 0 0 5.7 5.7l1.3-1.3',
  ),
  devtools: lineIcon('M8 6.5 2.5 12 8 17.5M16 6.5l5.5 5.5-5.5 5.5M13.5 4.5l-3 15'),
  duplicate: IconCopy,
  find: IconSearch,
  help: IconQuestionLine,
  'log-time': IconClock,
  'manage-accounts': IconPeople,
  'new-tab': IconPlus,
  notepad: lineIcon('M6 4.5h12v16H6zM9 2.75v3.5M15 2.75v3.5M9 10.5h6M9 14.5h4'),
  'paste-link': lineIcon(
    'M8.5 5H6.25A1.25 1.25 0 0 0 5 6.25v13a1.25 1.25 0 0 0 1.25 1.25h11.5A1.25 1.25 0 0 0 19 19.25v-13A1.25 1.25 0 0 0 17.75 5H15.5M8.5 3.5h7v3.5h-7zM12 10.5v6M9 13.75l3 3 3-3',
  ),
  pause: IconPause,
  pin: IconPin,
  print: lineIcon(
    'M7 8.5v-5h10v5M7 17H4.5A1.5 1.5 0 0 1 3 15.5V10a1.5 1.5 0 0 1 1.5-1.5h15A1.5 1.5 0 0 1 21 10v5.5a1.5 1.5 0 0 1-1.5 1.5H17M7 14h10v6.5H7z',
  ),
  'quick-add-task': lineIcon(
    'M19.5 12v6.5a1.5 1.5 0 0 1-1.5 1.5H5.5A1.5 1.5 0 0 1 4 18.5V6a1.5 1.5 0 0 1 1.5-1.5H12M8 12l3 3 4-4.5M18.5 3v6M15.5 6h6',
  ),
  'quick-log-time': IconClock,
  quit: lineIcon('M12 3v8.5M7 6a8 8 0 1 0 10 0'),
  reload: IconRefresh,
  rename: IconEdit,
  'report-problem': IconWarningLine,
  'reset-name': lineIcon('M4 9h10.5a5.5 5.5 0 0 1 0 11H8M8 4.5 3.5 9 8 13.5'),
  resume: IconPlay,
  'send-feedback': lineIcon(
    'M5 4.5h14A1.5 1.5 0 0 1 20.5 6v9.5A1.5 1.5 0 0 1 19 17h-6.5L8 20.75V17H5a1.5 1.5 0 0 1-1.5-1.5V6A1.5 1.5 0 0 1 5 4.5M8 9h8M8 12.5h5',
  ),
  settings: IconGear,
  'start-timer': IconPlay,
  tab: IconSidebar,
  'time-assistant': IconTimeAssistant,
  'time-summary': lineIcon('M4 20.5h16M6.5 20.5v-6M12 20.5v-16M17.5 20.5v-10'),
  timer: IconTimer,
  unpin: lineIcon(`${PIN}M4 4l16 16`),
  updates: IconSync,
  zoom: lineIcon('M10.5 4a6.5 6.5 0 1 0 0 13 6.5 6.5 0 0 0 0-13M20 20l-4.9-4.9M10.5 8v5M8 10.5h5'),
  'zoom-in': IconPlus,
  'zoom-out': lineIcon('M5 12h14'),
};
