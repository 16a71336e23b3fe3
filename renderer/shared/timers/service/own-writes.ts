import type { ServiceId } from '@common/service/ids';
import { idAsNumber } from './service-timer';

/** Grows with each write that ends. */
let ended = 0;
const lastEnds = new Map<number, number>();
const underWay = new Map<number, Promise<void>>();

/**
 * When this page changed the service's timers. What the service answers to a question that was asked
 * before such a change ended may be older than the change.
 */
export const ownWrites = {
  /** To be taken before the service is asked. */
  mark: (): number => ended,

  isNewerThan(mark: number, id: ServiceId): boolean {
    const timer = idAsNumber(id);
    return underWay.has(timer) || (lastEnds.get(timer) ?? 0) > mark;
  },

  /** A change just ended, also one of another window. */
  note(id: ServiceId): void {
    lastEnds.set(idAsNumber(id), ++ended);
  },

  during<Answer>(id: ServiceId, write: Promise<Answer>): Promise<Answer> {
    const timer = idAsNumber(id);
    const all = Promise.allSettled([underWay.get(timer), write]).then(() => {
      ownWrites.note(id);
      if (underWay.get(timer) === all) underWay.delete(timer);
    });
    underWay.set(timer, all);
    return write;
  },

  isUnderWay: (id: ServiceId): boolean => underWay.has(idAsNumber(id)),
  settled: (id: ServiceId): Promise<void> => underWay.get(idAsNumber(id)) ?? Promise.resolve(),
};
