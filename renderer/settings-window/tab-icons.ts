import {
  IconBrowser,
  IconClock,
  IconEditDocument,
  IconInfoLine,
  IconPeople,
  IconTimeAssistant,
  IconTimer,
  type Icon,
} from '@shared/kit/icons';
import { lineIcon } from '@shared/kit/icons/icon';
import type { PanelKey } from './tabs';

export const TAB_ICONS: Readonly<Record<PanelKey, Icon>> = {
  general: lineIcon(
    'M3.5 7.5h8M17.5 7.5h3M3.5 16.5h3M12.5 16.5h8M14.5 4.5a3 3 0 1 0 0 6 3 3 0 0 0 0-6M9.5 13.5a3 3 0 1 0 0 6 3 3 0 0 0 0-6',
  ),
  timer: IconTimer,
  timeTracking: IconClock,
  notifications: lineIcon(
    'M12 3.5A5.5 5.5 0 0 0 6.5 9c0 4.5-2 6-2 7.5h15c0-1.5-2-3-2-7.5A5.5 5.5 0 0 0 12 3.5M10 19.75a2.1 2.1 0 0 0 4 0',
  ),
  shortcuts: lineIcon(
    'M4.5 5.5h15a2 2 0 0 1 2 2v9a2 2 0 0 1-2 2h-15a2 2 0 0 1-2-2v-9a2 2 0 0 1 2-2M6.75 9.75v.01M10.25 9.75v.01M13.75 9.75v.01M17.25 9.75v.01M8 14.25h8',
  ),
  browser: IconBrowser,
  timeAssistant: IconTimeAssistant,
  documentEditor: IconEditDocument,
  accounts: IconPeople,
  data: lineIcon(
    'M12 3.5c4.1 0 7.5 1.2 7.5 2.75S16.1 9 12 9 4.5 7.8 4.5 6.25 7.9 3.5 12 3.5M4.5 6.25v11.5C4.5 19.3 7.9 20.5 12 20.5s7.5-1.2 7.5-2.75V6.25M4.5 12c0 1.55 3.4 2.75 7.5 2.75s7.5-1.2 7.5-2.75',
  ),
  about: IconInfoLine,
};
