import type { Confidence } from '@common/time-assistant/records/work-blocks';
import { foldText } from '@common/values/fold-text';
import { recordOf } from '../shared/day-item';
import { entryDuration } from './grid-entries';
import type { GridEntry, GridFilter, GridSort } from './records';

interface View {
  filter: GridFilter;
  search: string;
  sort: GridSort;
}

const CONFIDENCE_ORDER: Readonly<Record<Confidence, number>> = { high: 3, medium: 2, low: 1 };

const appsOf = (entry: GridEntry) => (entry.type === 'log' ? (entry.log.appBreakdown ?? []) : []);

const confidenceOf = (entry: GridEntry): number =>
  entry.type === 'log' ? (CONFIDENCE_ORDER[entry.log.confidence] ?? 0) : 0;

const projectOf = (entry: GridEntry): string => recordOf(entry).projectName ?? '';

const appOf = (entry: GridEntry): string =>
  entry.type === 'calendar' ? 'Calendar' : (appsOf(entry)[0]?.appName ?? '');

const textOf = (entry: GridEntry): string =>
  (entry.type === 'calendar'
    ? entry.event.title || entry.event.description
    : entry.log.description) ?? '';

const ORDERS: Readonly<Record<GridSort, (one: GridEntry, other: GridEntry) => number>> = {
  time: (one, other) => one.startTime - other.startTime,
  duration: (one, other) => entryDuration(other) - entryDuration(one),
  app: (one, other) => appOf(one).localeCompare(appOf(other)),
  project: (one, other) => projectOf(one).localeCompare(projectOf(other)),
  confidence: (one, other) => confidenceOf(other) - confidenceOf(one),
};

/** The rows that pass the filter and the search, in the order that was asked for. */
export function visibleEntries(
  entries: readonly GridEntry[],
  { filter, search, sort }: View,
): GridEntry[] {
  const wanted = foldText(search.trim());
  const isFound = (entry: GridEntry): boolean => {
    const apps = appsOf(entry).map(({ appName }) => appName);
    const texts = [textOf(entry), projectOf(entry), apps.join(' ')];
    return texts.some((text) => foldText(text).includes(wanted));
  };
  return entries
    .filter((entry) => (filter === 'all' || entry.status === filter) && (!wanted || isFound(entry)))
    .sort(ORDERS[sort] ?? ORDERS.time);
}
