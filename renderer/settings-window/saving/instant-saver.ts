import { copyOf, isSame } from '@common/settings/patch';
import { documentPatchFor, FIELD_RULES, type FieldRules } from './field-rules';

export interface SaverOptions {
  rules?: FieldRules;
  /** The field's value in the working copy. */
  read(field: string): unknown;
  write(field: string, value: unknown): void;
  /** The field's last stored value. */
  baseline(field: string): unknown;
  /** Stores the value. The saver doesn't look at what comes of it. */
  commit(field: string, value: unknown): unknown;
  /** The waiting saves or the problems have changed. */
  onChange?(): void;
  timers?: { set(callback: () => void, pause: number): unknown; clear(handle: unknown): void };
}

export type ChangeOutcome = 'unchanged' | 'invalid' | 'scheduled' | 'saved';

export type InstantSaver = ReturnType<typeof createInstantSaver>;

const PAGE_TIMERS = {
  set: (callback: () => void, pause: number): unknown => setTimeout(callback, pause),
  clear: (handle: unknown) => clearTimeout(handle as ReturnType<typeof setTimeout>),
};

/**
 * Stores each edit by itself: at once, after a pause in typing, or when the person leaves the field.
 * What can't be stored is held back with a sentence that says why.
 */
export function createInstantSaver(options: SaverOptions) {
  const { rules = FIELD_RULES, read, write, baseline, commit, timers = PAGE_TIMERS } = options;
  const { onChange = () => {} } = options;

  /** In the order in which they were scheduled last. */
  const scheduled = new Map<string, unknown>();
  const problemTexts = new Map<string, string>();
  const underWay = new Set<Promise<unknown>>();

  const ruleOf = (field: string) => (Object.hasOwn(rules, field) ? rules[field] : undefined);

  /** What can be stored of a value that can't be; null when the field goes back to the stored one. */
  const repairedValue = (field: string) =>
    ruleOf(field)?.normalize?.(read(field), baseline(field)) ?? null;

  /** Whether a save had been waiting. */
  function cancel(field: string): boolean {
    if (!scheduled.has(field)) return false;
    timers.clear(scheduled.get(field));
    return scheduled.delete(field);
  }

  function save(field: string): void {
    cancel(field);
    const value = copyOf(read(field));
    if (isSame(value, baseline(field))) return;
    // Inside the promise, so that a throw counts as a failed store.
    const store = new Promise((resolve) => resolve(commit(field, value)))
      .catch(() => {})
      .finally(() => underWay.delete(store));
    underWay.add(store);
  }

  /** To be called after every change of a field. */
  function changed(field: string): ChangeOutcome {
    const value = read(field);
    const wasWaiting = cancel(field);
    const hadProblem = problemTexts.delete(field);
    /** Else what was typed before would still be stored when the window closes. */
    const isPendingNoMore = wasWaiting || hadProblem;
    if (isSame(value, baseline(field))) {
      if (isPendingNoMore) onChange();
      return 'unchanged';
    }
    const { problem, debounceMs = 0 } = ruleOf(field) ?? {};
    const text = problem?.(value);
    if (text) {
      problemTexts.set(field, text);
      onChange();
      return 'invalid';
    }
    const pause = typeof debounceMs === 'function' ? debounceMs(value) : debounceMs;
    if (pause <= 0) {
      if (isPendingNoMore) onChange();
      save(field);
      return 'saved';
    }
    scheduled.set(
      field,
      timers.set(() => {
        scheduled.delete(field);
        save(field);
        onChange();
      }, pause),
    );
    onChange();
    return 'scheduled';
  }

  function repair(field: string): void {
    problemTexts.delete(field);
    write(field, repairedValue(field) ?? copyOf(baseline(field)));
  }

  /** Saves one field, or all that wait or can't be stored, and waits for every save under way. */
  async function flush(only?: string): Promise<void> {
    const fields =
      only === undefined ? [...new Set([...scheduled.keys(), ...problemTexts.keys()])] : [only];
    for (const field of fields) {
      const isRepaired = problemTexts.has(field);
      if (isRepaired) repair(field);
      if (isRepaired || scheduled.has(field)) save(field);
    }
    if (fields.length) onChange();
    await Promise.all(underWay);
  }

  /** What is edited and not handed over yet, as it would be stored if the page ended now. */
  function pendingPatch(): Record<string, unknown> {
    const patch: Record<string, unknown> = {};
    for (const field of scheduled.keys())
      Object.assign(patch, documentPatchFor(field, read(field)));
    for (const field of problemTexts.keys()) {
      const repaired = repairedValue(field);
      if (repaired !== null && !isSame(repaired, baseline(field))) {
        Object.assign(patch, documentPatchFor(field, repaired));
      }
    }
    return patch;
  }

  return {
    changed,
    flush,
    pendingPatch,
    problemFor: (field: string) => problemTexts.get(field) ?? null,
    problems: () => Object.fromEntries(problemTexts),
    pendingKeys: () => [...scheduled.keys()],
    busy: () => scheduled.size > 0 || underWay.size > 0,
  };
}
