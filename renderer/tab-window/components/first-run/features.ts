import type { AppSelection } from '@common/shell/records';
import { IconPeople, IconTimer, type Icon } from '@shared/kit/icons';
import { lineIcon } from '@shared/kit/icons/icon';

type AppPart = keyof AppSelection;

export const APP_CARDS: readonly { key: AppPart; label: string; description: string }[] = [
  { key: 'lumivane', label: 'Lumivane', description: 'Projects, tasks and your inbox in tabs' },
  { key: 'timer', label: 'Timer', description: 'Time tracking in its own window' },
  {
    key: 'documentEditor',
    label: 'Document Editor',
    description: 'Edit files in your own apps',
  },
];

interface Feature {
  label: string;
  description: string;
  icon: Icon;
  /** Shown only while this part of the app is chosen. */
  part?: AppPart;
}

const FEATURES: readonly Feature[] = [
  {
    label: 'Multiple accounts',
    description: 'Switch between all your Lumivane accounts',
    icon: IconPeople,
  },
  {
    label: 'Time Assistant',
    description: 'Turn your day into timesheets you can trust',
    icon: lineIcon('M14 4.3A8.5 8.5 0 1 0 20.2 11M11.5 8v4.75l3.25 1.75M19 2.5v5M16.5 5h5'),
    part: 'lumivane',
  },
  {
    label: 'Timer app',
    description: 'Start and log time from a window of its own',
    icon: IconTimer,
    part: 'timer',
  },
  {
    label: 'Tabbed workspace',
    description: 'Every project and report in its own tab',
    icon: lineIcon(
      'M3 18V6.5A1.5 1.5 0 0 1 4.5 5h5L12 8h7.5A1.5 1.5 0 0 1 21 9.5V18a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 3 18M3 11.5h18M14 5h4',
    ),
    part: 'lumivane',
  },
  {
    label: 'Document Editor',
    description: 'Edit Lumivane files in your own apps',
    icon: lineIcon(
      'M18.5 9V8L13 2.5H6.5A1.5 1.5 0 0 0 5 4v16a1.5 1.5 0 0 0 1.5 1.5h4M13 2.5V8h5.5M8.5 12h4M8.5 16H11M13.5 21.5l.6-2.7 5-5a1.5 1.5 0 0 1 2.1 2.1l-5 5z',
    ),
    part: 'documentEditor',
  },
  {
    label: 'Quick actions',
    description: 'Log time or add a task from a global shortcut',
    icon: lineIcon(
      'M5 4h14a2 2 0 0 1 2 2v12a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V6a2 2 0 0 1 2-2M12.75 7l-3.5 5.5h5.5L11.25 17',
    ),
  },
  {
    label: 'Desktop notifications',
    description: 'Comments and updates as they happen',
    icon: lineIcon(
      'M12 3.5a6 6 0 0 1 6 6c0 4.5 1.75 6 2 7H4c.25-1 2-2.5 2-7a6 6 0 0 1 6-6M9.75 19.5a2.4 2.4 0 0 0 4.5 0',
    ),
  },
];

export function shownFeatures(apps: AppSelection): readonly Feature[] {
  return FEATURES.filter(({ part }) => !part || apps[part]);
}
