import type { LogTarget, SuggestedLog } from '@common/time-assistant/records/suggestions';
import type { WorkBlock } from '@common/time-assistant/records/work-blocks';
import { cutAtWord } from '../../shared/texts';

const LONGEST_TITLE = 50;

/** What a suggestion is called: as its block, or else by the beginning of its description. */
export function suggestionTitle(
  { description }: Pick<SuggestedLog, 'description'>,
  workBlock?: Pick<WorkBlock, 'label'> | null,
): string {
  const blockTitle = workBlock?.label.title;
  if (blockTitle?.trim()) return blockTitle;
  return description ? cutAtWord(description, LONGEST_TITLE, '...') : 'Untitled';
}

type Target = Partial<Pick<LogTarget, 'projectName' | 'taskName'>>;

/** "Website › Design". */
export const targetText = ({ projectName, taskName }: Target, unnamedProject: string): string =>
  [projectName || unnamedProject, taskName].filter(Boolean).join(' › ');

/** "Billable"; empty while nobody has decided. */
export function billableText(billable: boolean | null | undefined): string {
  if (typeof billable !== 'boolean') return '';
  return billable ? 'Billable' : 'Non-billable';
}

/** Borders, padding, title, times, controls and the space between them. */
const REST = 106;
const PROJECT_ROW = 24;
const LINE = 16;

/** How many lines of its description a card shows. */
export const descriptionLines = (height: number, hasProjectRow: boolean): number =>
  Math.min(2, Math.max(0, Math.floor((height - REST - (hasProjectRow ? PROJECT_ROW : 0)) / LINE)));
