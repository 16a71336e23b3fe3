import { isSameId } from '@common/service/ids';
import { computed, ref } from 'vue';
import { ruleTargetOf } from '../../ai/rule-proposals';
import { readBillableDefault } from '../../shared/logging-defaults';
import type { RuleProposal, RuleToOpen } from '../../shared/records';
import { useOpenedOn } from '../../shared/useOpenedOn';
import { useTargetChoice } from '../../shared/useTargetChoice';
import type { InitialTask, ProjectAssignment } from './records';

export interface AssignmentStart {
  /** How many items get the project. */
  count: number;
  /** "none": the item has no project; empty: begin with the one that was last chosen. */
  projectId: string;
  projectName: string;
  /** Taken only when it belongs to that project. */
  task: InitialTask | null;
  /** Null: as the default says. */
  billable: boolean | null;
}

/** The project that somebody picks for one or more items. With none, theirs is cleared. */
export function useProjectAssignment(start: AssignmentStart) {
  const { account } = useOpenedOn();
  const isBillable = ref(start.billable ?? readBillableDefault());
  const choice = useTargetChoice({ account: () => account, remembersPick: true });

  if (!start.projectId) choice.startFromMemory();
  else if (start.projectId !== 'none') {
    const isOwn = isSameId(start.task?.projectId, start.projectId);
    const own = isOwn ? start.task : null;
    choice.start({ ...start, taskId: own?.id, taskName: own?.name });
  }

  const beganEmpty = start.count <= 1 && (!start.projectId || start.projectId === 'none');

  function assignment(): ProjectAssignment {
    const target = choice.namedTarget();
    if (target.projectId) return { ...target, billable: isBillable.value };
    return { projectId: null, projectName: null, taskId: null, taskName: null, billable: null };
  }

  function ruleFrom(proposal: RuleProposal): RuleToOpen | null {
    const target = ruleTargetOf(choice);
    return target && { ...proposal, target };
  }

  return {
    choice,
    isBillable,
    /** There is no project to take away, or none that anybody can see. */
    isIdle: computed(() => (beganEmpty && !choice.projectId.value) || choice.isUnnamed.value),
    assignment,
    ruleFrom,
  };
}
