import type { TaskPriority } from '@common/tasks/priorities';

export interface PriorityOption {
  value: TaskPriority;
  label: string;
  /** Of its button in the panel. */
  style: { background: string; color: string; borderColor: string };
  /** Of its flag. */
  flagColor: string;
}

function coloured(
  value: TaskPriority,
  label: string,
  fill: string,
  color = '#ffffff',
): PriorityOption {
  return {
    value,
    label,
    style: { background: fill, color, borderColor: 'transparent' },
    flagColor: fill,
  };
}

const DARK_TEXT = 'var(--color-text-primary)';

export const PRIORITIES: readonly PriorityOption[] = [
  {
    value: '',
    label: 'None',
    style: {
      background: 'var(--color-surface)',
      color: 'inherit',
      borderColor: 'var(--color-line)',
    },
    flagColor: 'var(--color-ink-faint)',
  },
  coloured('low', 'Low', 'light-dark(#34c759, #30d158)'),
  coloured('medium', 'Medium', 'light-dark(#ffcc00, #ffd60a)', DARK_TEXT),
  coloured('high', 'High', 'light-dark(#ff3b30, #ff453a)'),
];
