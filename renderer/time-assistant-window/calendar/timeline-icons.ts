import { IconSparkle } from '@shared/kit/icons';
import { lineIcon, solidIcon, type Icon } from '@shared/kit/icons/icon';
import { IconHeadset } from '../shared/icons';

/** What the cards of the Calendar column draw, by its name. */
export const TIMELINE_ICONS = {
  'time-block': IconHeadset,
  'calendar-log-time-button': lineIcon('M12 6v6.5l4 2.3'),
  'time-logged': solidIcon(
    'M12 2.5a9.5 9.5 0 1 0 0 19 9.5 9.5 0 0 0 0-19M11 6.5h2v5.4l3.6 2.1-1 1.7-4.6-2.7z',
  ),
  ai: IconSparkle,
} satisfies Record<string, Icon>;
