import type { LiveTimer, TimerRecord } from '@common/timers/records';
import { messageOf } from '@common/errors/message-of';
import { pageBridge } from '@shared/page/page-bridge';
import { toPlain } from '@shared/page/to-plain';
import { log } from './log';
import { storedFieldsOf } from './timer-record';
import type { TimerList } from './timer-list';
import type { TimerTick } from './timer-tick';

const AUTO_SAVE_MS = 30_000;

export type TimerStorage = ReturnType<typeof createTimerStorage>;

/** Writes timers, each only when what is stored of it changed. */
export function createTimerStorage(list: TimerList, tick: Pick<TimerTick, 'isPaused' | 'catchUp'>) {
  const snapshots = new Map<string, string>();
  let autoSave: ReturnType<typeof setInterval> | undefined;
  let isAutoSaveAllowed = false;

  const snapshotOf = (timer: TimerRecord): string => JSON.stringify(storedFieldsOf(timer));
  const remember = (timer: TimerRecord): void => void snapshots.set(timer._id, snapshotOf(timer));

  async function saveAllTimers(): Promise<number> {
    tick.catchUp();
    const changed = list.timers.value
      .map((timer) => ({ id: timer._id, fields: storedFieldsOf(timer) }))
      .filter(({ id, fields }) => snapshots.get(id) !== JSON.stringify(fields));
    if (changed.length === 0) return 0;
    try {
      await window.desktop.dbSaveTimers(toPlain(changed.map(({ fields }) => fields)));
    } catch (error) {
      const data = { count: changed.length, error: messageOf(error) };
      log.error('Error saving timers', data);
      throw error;
    }
    // What changed while the write was under way isn't in it.
    for (const { id, fields } of changed) snapshots.set(id, JSON.stringify(fields));
    return changed.length;
  }

  async function saveTimerToDb(timer: TimerRecord): Promise<boolean> {
    const fields = storedFieldsOf(timer);
    try {
      await window.desktop.dbEditTimer(toPlain(fields));
      snapshots.set(timer._id, JSON.stringify(fields));
      return true;
    } catch (error) {
      log.error('Error saving timer', { timerId: timer._id, error: messageOf(error) });
      return false;
    }
  }

  async function saveChanges(): Promise<void> {
    if (list.timers.value.length === 0) return;
    if (!list.takeChange() && !tick.isPaused()) return;
    await saveAllTimers().catch(() => list.noteChange());
  }

  function startAutoSave(): void {
    if (isAutoSaveAllowed) autoSave ??= setInterval(() => void saveChanges(), AUTO_SAVE_MS);
  }

  // Nobody has written down yet what passed meanwhile, and its log may be sent at once.
  pageBridge().onSystemAway?.(({ phase }) => {
    if (phase === 'end' && autoSave !== undefined) void saveChanges();
  });

  return {
    remember,
    forget: (id: string): void => void snapshots.delete(id),
    rememberAll(timers: readonly LiveTimer[]): void {
      snapshots.clear();
      for (const timer of timers) remember(timer);
    },
    saveAllTimers,
    saveTimerToDb,

    /**
     * Another window changed and wrote it. The one that counts writes it once more: a save of its own
     * may have come in between, and would bring back time that was just logged.
     */
    follow(timer: TimerRecord): void {
      if (isAutoSaveAllowed) void saveTimerToDb(timer);
      else remember(timer);
    },

    startAutoSave,
    stopAutoSave(): void {
      clearInterval(autoSave);
      autoSave = undefined;
    },
    isAutoSaveAllowed: (): boolean => isAutoSaveAllowed,
    /** Only one window counts timers, and so has changes that nobody saved. */
    allowAutoSave(): void {
      isAutoSaveAllowed = true;
      if (list.hasRunning()) startAutoSave();
    },
  };
}
