import { messageOf } from '@common/errors/message-of';
import type { LiveTimer } from '@common/timers/records';
import { useLogger } from '@shared/page/useLogger';
import { useTimerStore } from '@shared/timers/timer-store';

const COMPONENT = 'TimerActions';

export function useTimerActions() {
  const { addTimer } = useTimerStore();
  const { info, error: logError } = useLogger();

  /** A stopped timer for the same work, on this computer alone. */
  async function duplicateTimer(timer: LiveTimer): Promise<LiveTimer> {
    const { _id: originalTimerId, name } = timer;
    void info(COMPONENT, `Duplicating timer: ${name}`, { originalTimerId, name });
    try {
      const { project, tasklist, task, projectId, tasklistId, taskId } = timer;
      const { company, description, estimateMins, taskStatus, uuid } = timer;
      const copy = await addTimer({
        ...{ name, project, tasklist, task, projectId, tasklistId, taskId },
        ...{ company, description, estimateMins, taskStatus, uuid, time: 0 },
      });
      if (!copy) throw new Error('The copy was not saved');
      const data = { originalTimerId, newTimerId: copy._id, name };
      void info(COMPONENT, 'Timer duplicated successfully', data);
      return copy;
    } catch (error) {
      const data = { timerId: originalTimerId, error: messageOf(error) };
      void logError(COMPONENT, 'Error duplicating timer', data);
      throw error;
    }
  }

  return { duplicateTimer };
}
