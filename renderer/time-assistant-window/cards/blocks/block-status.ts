import type { ItemStatus } from '../../calendar/records';

interface BlockStatus {
  label: string;
  /** Classes of the label and of the card's surface. */
  pill: string;
  surface: string;
}

/** How a block shows how far its suggestion has come. */
export const BLOCK_STATUS: Readonly<Record<ItemStatus, BlockStatus>> = {
  pending: {
    label: 'Needs project',
    pill: 'bg-(--needs-project-tint) text-(--needs-project-text)',
    surface: 'border-dashed border-[color-mix(in_srgb,var(--card-colour)_70%,transparent)]',
  },
  accepted: {
    label: 'Ready',
    pill: 'bg-(--ready-tint) text-(--ready-text)',
    surface: 'border-[color-mix(in_srgb,var(--card-colour)_55%,transparent)]',
  },
  logged: {
    label: '✓ Logged',
    pill: 'bg-(--logged-tint) text-(--logged-text)',
    surface: 'border-(--column-line) opacity-80',
  },
  discarded: {
    label: 'Hidden',
    pill: 'px-0',
    surface: 'border-(--column-line) bg-transparent opacity-50',
  },
};
