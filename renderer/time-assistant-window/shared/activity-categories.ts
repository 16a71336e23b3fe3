import { CATEGORY_LABELS } from '@common/time-assistant/catalogue/apps';
import type { ActivityCategory } from '@common/time-assistant/records/activity';

const COLOURS = new Map<unknown, string>(
  Object.entries({
    coding: '#6366f1',
    devops: '#0ea5e9',
    design: '#ec4899',
    writing: '#f59e0b',
    research: '#10b981',
    communication: '#14b8a6',
    meeting: '#8b5cf6',
    planning: '#f97316',
    productivity: '#06b6d4',
    ai: '#a855f7',
    browsing: '#64748b',
  } satisfies Partial<Record<ActivityCategory, string>>),
);

const OTHER_COLOUR = '#9ca3af';
const OTHER_LABEL = 'Activity';

type Category = ActivityCategory | null | undefined;

export const activityCategoryColor = (category: Category): string =>
  COLOURS.get(category) ?? OTHER_COLOUR;

export const activityCategoryLabel = (category: Category): string =>
  category && COLOURS.has(category) ? CATEGORY_LABELS[category] : OTHER_LABEL;
