import { messageOf } from '@common/errors/message-of';
import { isIdSet, isSameId, type ServiceId } from '@common/service/ids';
import type { TargetCheckResult } from '@common/time-logging/records';
import { isMaybeSaved, maybeSavedMessage } from '@shared/api/api-error';
import { useToasts } from '@shared/kit/dialogs/useToasts';
import { useLogger } from '@shared/page/useLogger';
import { useTargetChecks } from '@shared/time-logging/useTargetChecks';
import { eventEdge, eventEditErrorText, eventUrl } from '../shared/event-edits';
import { calendarLogAction } from './log-action';
import { NOT_LOGGED, OUTDATED, type LogRun } from './log-run';
import { readOneBlock } from './read-one-block';
import type { CalendarEntry, CalendarLogResult, FilledTask, TimeBlockInfo } from './records';

type RuleTask = Pick<FilledTask, 'taskId' | 'taskName'>;

/** The block with its task, or why it didn't get one. */
type Given = { block: CalendarEntry; filledTask: FilledTask } | { stop: CalendarLogResult };

/**
 * Gives a time block the task that a rule names for it. Rule and block were read a while ago, so both
 * are looked at again first.
 */
export async function giveRuleTask(run: LogRun, task: RuleTask): Promise<Given> {
  const { entry, account, client, isCurrent, onWriteSent } = run;
  const logger = useLogger();
  const eventId = entry.id;
  const stop = (sentence = '', result = NOT_LOGGED): Given => {
    if (sentence) useToasts().error(sentence);
    return { stop: result };
  };

  const check = await useTargetChecks().checkTargets([{ taskId: task.taskId }], { account });
  if (!isCurrent()) return stop();
  const [problem] = check.problems;
  if (problem) return stop(problem.message);
  const known = knownTask(check, task.taskId);
  if (!known) {
    const message = "The rule's task could not be checked; not giving it to the time block";
    void logger.warn('TimeAssistant', message, { eventId, checked: check.checked });
    return stop(eventEditErrorText());
  }

  let block: CalendarEntry | null;
  try {
    block = await readOneBlock(entry, account);
  } catch (error) {
    const message = "Reading a time block before giving it its rule's task failed";
    void logger.error('TimeAssistant', message, { eventId, error: messageOf(error) });
    return stop(eventEditErrorText(error));
  }
  if (!isCurrent()) return stop();
  if (!block) {
    const message = "A time block is gone since it loaded; not giving it its rule's task";
    void logger.info('TimeAssistant', message, { eventId });
    return stop('', OUTDATED);
  }
  const timeBlock = stillWithoutTask(block, entry, task);
  if (typeof timeBlock === 'string') {
    const message = "A time block changed since it loaded; not giving it its rule's task";
    void logger.info('TimeAssistant', message, { eventId });
    return stop(timeBlock, OUTDATED);
  }
  if (!isSameId(known.projectId, timeBlock.projectId)) {
    const message = "A rule's task is not on its time block's project; not giving it to the block";
    void logger.warn('TimeAssistant', message, { eventId });
    return stop(eventEditErrorText());
  }

  const { projectId } = timeBlock;
  const isBillable = known.isBillable ?? timeBlock.isBillable;
  onWriteSent();
  void logger.info('TimeAssistant', "Giving a time block its rule's task", { eventId });
  try {
    await client.patch(eventUrl(block.calendarId ?? '', eventId), {
      event: {
        start: eventEdge(block.startTime),
        end: eventEdge(block.endTime),
        timeblock: { projectId, taskId: task.taskId },
        description: block.description,
        calOwnerCanEdit: true,
      },
    });
  } catch (error) {
    const message = "Giving a time block its rule's task failed";
    void logger.error('TimeAssistant', message, { eventId, error: messageOf(error) });
    return isMaybeSaved(error)
      ? stop(maybeSavedMessage('Your change'), OUTDATED)
      : stop(eventEditErrorText(error));
  }
  return {
    block: { ...block, timeBlock: { ...timeBlock, ...task, isBillable } },
    filledTask: { accountUuid: account.uuid, ...task, isBillable },
  };
}

/** What the check learnt of the task; null when that isn't enough to write with it. */
function knownTask(
  { checked, lookup }: TargetCheckResult,
  taskId: number,
): { projectId: ServiceId; isBillable: boolean | null } | null {
  const task = lookup?.tasks?.get(String(taskId));
  const permissions = lookup?.taskPermissions?.get(String(taskId));
  const projectIds = [task?.projectId, task?.project?.id, permissions?.project?.id];
  const projectId = projectIds.find(isIdSet);
  if (!checked || !task || !permissions || !projectId) return null;
  return { projectId, isBillable: permissions.tasklist?.isBillable ?? null };
}

/** The work of a block that can still be given the task, else a sentence, which may be empty. */
function stillWithoutTask(
  block: CalendarEntry,
  { isDayApproved, timeBlock }: CalendarEntry,
  { taskId, taskName }: RuleTask,
): TimeBlockInfo | string {
  const ruleGuess = {
    source: 'rule' as const,
    projectId: String(timeBlock?.projectId),
    taskId: String(taskId),
    taskName,
    reason: '',
  };
  const action = calendarLogAction({ ...block, isDayApproved }, null, { ruleGuess });
  const isFillable = action.kind === 'direct' && action.fillTask?.taskId === taskId;
  if (isFillable && block.timeBlock) return block.timeBlock;
  return action.kind === 'unavailable' ? action.reason : '';
}
