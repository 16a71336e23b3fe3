import {
  LOG_PROBLEM_TEXTS,
  projectLogProblem,
  taskLoggingProblem,
  withProjectPermissions,
} from '@common/projects/logging-problem';
import { isIdSet, type ServiceId } from '@common/service/ids';
import type { TimeBlockInfo } from './records';
import type {
  BlockProject,
  BlockTask,
  IncludedWithEvents,
  Reference,
  ServiceEntryTimelog,
  ServiceTimeBlock,
} from './service-events';

/** The work of a time block; null when it names no project. */
export function readTimeBlock(
  block: ServiceTimeBlock | null | undefined,
  included: IncludedWithEvents,
): TimeBlockInfo | null {
  const project = projectOf(block, included);
  if (!project) return null;
  const task: BlockTask | null = recordOf<BlockTask>(block?.task, block?.taskId, included.tasks);
  const timelog: Pick<ServiceEntryTimelog, 'id' | 'projectBillingInvoiceId'> | null = recordOf(
    block?.timelog,
    block?.timelogId,
    included.timelogs,
  );
  const listId = task?.tasklist?.id;
  const tasklist = (isIdSet(listId) && included.tasklists?.[listId]) || task?.tasklist;
  const companyId = project.company?.id;
  const company = (isIdSet(companyId) && included.companies?.[companyId]) || project.company;
  const logBlock = task ? taskLoggingProblem(task, project) : projectLogProblem(project);
  return {
    projectId: Number(project.id),
    projectName: project.name || '',
    companyName: company?.name || '',
    taskId: task ? Number(task.id) : null,
    taskName: task?.name || task?.content || '',
    taskCompleted: task?.status === 'completed',
    isBillable: tasklist?.isBillable ?? project.isBillable ?? false,
    logBlock,
    logBlockReason: logBlock ? LOG_PROBLEM_TEXTS[logBlock] : '',
    timelog,
    invoiced: isIdSet(timelog?.projectBillingInvoiceId),
  };
}

function projectOf(
  block: ServiceTimeBlock | null | undefined,
  { projects, projectPermissions }: IncludedWithEvents,
): BlockProject | null {
  const project = recordOf<BlockProject>(block?.project, block?.projectId, projects);
  return project && withProjectPermissions(project, projectPermissions);
}

/** The side record of what a block names, else what it says itself. */
function recordOf<Item extends { id: ServiceId }>(
  named: Reference<Item> | undefined,
  namedId: ServiceId | null | undefined,
  records: Partial<Record<string, Item>> | undefined,
): Item | { id: ServiceId } | null {
  const own = typeof named === 'object' ? named : null;
  const ownId = own ? own.id : named;
  const id = isIdSet(ownId) ? ownId : namedId;
  if (!isIdSet(id)) return null;
  return records?.[id] ?? { ...own, id };
}
