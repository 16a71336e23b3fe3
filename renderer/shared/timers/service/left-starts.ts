import type { LiveTimer } from '@common/timers/records';
import type { TimerList } from '../timer-list';
import type { ServiceSteps } from './service-steps';

/** The timers of an account that was left while the service still had to answer a start. */
interface LeftList {
  /** What was pressed last there. */
  last: string | undefined;
  /** What ran when the account was left. */
  before: LiveTimer | undefined;
  unanswered: Set<string>;
  /** What the service may run since, by what was pressed. */
  started: Map<string, LiveTimer>;
}

/**
 * Timers of an account that was left run on at the service: of several that were pressed before, only the
 * last one.
 */
export function createLeftStarts(
  list: Pick<TimerList, 'find'>,
  steps: ServiceSteps,
  /** Runs the synced timer that was pressed last, unless it does or something was pressed since. */
  goOn: (last: string | undefined) => void,
  /** Among the timers that are shown. */
  pressedLast: () => LiveTimer | undefined,
) {
  const lists = new Set<LeftList>();
  const isNoted = (id: string): boolean => [...lists].some(({ unanswered }) => unanswered.has(id));

  async function settle({ last, before, started }: LeftList): Promise<void> {
    // The last answer is taken in first: its timer may run here by then.
    await Promise.resolve();
    const running = [...started.values(), ...(before ? [before] : [])];
    // Somebody is back, and what runs there is seen to like any other.
    if (running.some(({ _id }) => list.find(_id))) return goOn(last);
    const goesOn = started.get(last ?? '') ?? running.find(({ _id }) => _id === last);
    const others = running.filter((timer) => timer !== goesOn);
    await Promise.all(others.map((timer) => steps.pause(timer, { quiet: true })));
    // The service may have paused it for one of the others.
    if (goesOn && (await steps.isPaused(goesOn))) {
      const pressed = pressedLast();
      // Meanwhile somebody has come back, and gone on to another one.
      if (pressed && pressed._id !== goesOn._id && pressed.uuid === goesOn.uuid) return;
      await steps.start(goesOn, { quiet: true }, () => false);
    }
  }

  return {
    note(left: Pick<LeftList, 'last' | 'before'>, starts: Iterable<string>): void {
      const unanswered = new Set([...starts].filter((id) => !isNoted(id)));
      if (unanswered.size > 0) lists.add({ ...left, unanswered, started: new Map() });
    },

    /** Whether it was pressed last in an account that was left since. */
    isLast: (id: string): boolean =>
      [...lists].some(({ last, unanswered }) => last === id && unanswered.has(id)),

    /** The service has answered a start. The timer is one that may run there now. */
    answered(id: string, timer?: LiveTimer): void {
      for (const left of lists) {
        if (!left.unanswered.delete(id)) continue;
        if (timer) left.started.set(id, timer);
        // The one before it goes on.
        else if (left.last === id) left.last = left.before?._id;
        if (left.unanswered.size > 0) continue;
        lists.delete(left);
        // The account may be gone from this computer.
        settle(left).catch(() => undefined);
      }
    },
  };
}
