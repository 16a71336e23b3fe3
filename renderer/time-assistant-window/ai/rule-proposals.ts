import { isIdSet, type ServiceId } from '@common/service/ids';
import { CALENDAR_FIELD, RULE_LIMITS } from '@common/time-assistant/rules/rule';
import type { ChosenTask, RuleProposal, RuleTarget } from '../shared/records';
import type { TargetChoice } from '../shared/useTargetChoice';
import { sharedTitlePattern } from './shared-title-pattern';
import type { ActivityWindow } from './window-titles';

export type { ActivityWindow } from './window-titles';

type WindowField = Exclude<RuleProposal['field'], 'calendar'>;

/** A pattern as long as rules take it. */
export const clipPattern = (text: string): string =>
  text.trim().slice(0, RULE_LIMITS.patternLength).trim();

/** What a window has for a field of a rule; empty for nothing. */
export function windowText(
  { windowTitle, urlBucket, appName }: ActivityWindow,
  field: RuleProposal['field'],
): string {
  const texts = { title: windowTitle, site: urlBucket, app: appName, calendar: null };
  return texts[field] ?? '';
}

/** What tells the most about a window; null when nothing is known of it. */
export const bestFieldOf = (window: ActivityWindow): WindowField | null =>
  (['title', 'site', 'app'] as const).find((field) => windowText(window, field).trim()) ?? null;

/** Where the most time went. */
export function topActivityWindow<Item extends ActivityWindow>(
  items: readonly Item[],
): Item | null {
  let top: Item | null = null;
  for (const item of items) {
    if (bestFieldOf(item) && (!top || (item.ms ?? 0) > (top.ms ?? 0))) top = item;
  }
  return top;
}

/** What the window's text has in common with the same field of the others. */
export const sharedWith = (
  window: ActivityWindow,
  items: readonly ActivityWindow[],
  field: RuleProposal['field'],
) =>
  sharedTitlePattern({
    text: windowText(window, field),
    others: items.filter((item) => item !== window).map((item) => windowText(item, field)),
    appNames: items.map((item) => windowText(item, 'app')),
  });

/** A rule that would have matched the activity, or the calendar entry of that title. */
export function suggestRuleFromActivity({
  items = [],
  calendarTitle = '',
}: {
  items?: readonly ActivityWindow[];
  calendarTitle?: string;
}): RuleProposal | null {
  const title = clipPattern(calendarTitle);
  if (title) return { field: CALENDAR_FIELD, matchType: 'contains', pattern: title };
  const top = topActivityWindow(items);
  const field = top && bestFieldOf(top);
  if (!field) return null;
  const shared = field === 'app' ? null : sharedWith(top, items, field);
  const pattern = clipPattern(shared?.pattern ?? windowText(top, field));
  return { field, matchType: 'contains', pattern };
}

/** What a dialog's project and task are for a rule. */
export const ruleTargetOf = ({ projectId, projectName, task }: TargetChoice): RuleTarget | null =>
  ruleTargetFrom({
    projectId: projectId.value,
    projectName: projectName.value,
    task: task.value,
  });

/** Null without a project. */
export function ruleTargetFrom({
  projectId,
  projectName,
  task,
}: {
  projectId: ServiceId | null;
  projectName?: string | null;
  task?: ChosenTask | null;
}): RuleTarget | null {
  if (!isIdSet(projectId)) return null;
  return {
    projectId: String(isIdSet(task?.projectId) ? task.projectId : projectId),
    projectName: projectName || null,
    taskId: isIdSet(task?.id) ? String(task.id) : null,
    taskName: task?.name || null,
  };
}
