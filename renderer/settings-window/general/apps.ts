import type { AppSelection } from '@common/shell/records';
import { joinNames } from '../layout/join-names';

interface AppText {
  key: keyof AppSelection;
  label: string;
  /** Inside a sentence. */
  named: string;
  description: string;
  /** What is missing while it is off. */
  offNote: string;
}

export const APPS: readonly AppText[] = [
  {
    key: 'lumivane',
    label: 'Lumivane',
    named: 'Lumivane',
    description: 'Projects, tasks and your inbox in tabs.',
    offNote: 'Lumivane tabs and Time Assistant are unavailable.',
  },
  {
    key: 'timer',
    label: 'Timer',
    named: 'the Timer',
    description: 'Time tracking in its own window.',
    offNote: 'The Timer window and its tray controls are hidden.',
  },
  {
    key: 'documentEditor',
    label: 'Document Editor',
    named: 'the Document Editor',
    description: 'Edit Lumivane files in your own apps and upload what you save.',
    offNote: 'Edit File links on Lumivane will not open in this app.',
  },
];

export function appsStatus(apps: AppSelection): string {
  const notes = APPS.filter(({ key }) => !apps[key]).map(({ offNote }) => offNote);
  return `${notes.join(' ') || 'Everything is on.'} Changing this restarts the app.`;
}

/** "Lumivane, the Timer and the Document Editor" */
export function appNames(apps: AppSelection): string {
  return joinNames(APPS.filter(({ key }) => apps[key]).map(({ named }) => named));
}

/** The only app that is on stays on. */
export function isOnlyApp(apps: AppSelection, key: keyof AppSelection): boolean {
  return apps[key] && APPS.filter((app) => apps[app.key]).length === 1;
}
