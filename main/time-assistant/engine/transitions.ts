import { categoryOf } from './app-categories';
import { appFamily, appWeight } from './app-weights';
import { isRun, type SessionRun } from './work-block';

const LEAST_SESSIONS = 4;
const LEAST_SIDE_MS = 300_000;
const LEAST_FAMILY_SHARE = 0.6;

/** Cuts a run once, where the kind of work changes. */
export function splitCategoryTransition(run: SessionRun): SessionRun[] {
  if (run.length < LEAST_SESSIONS) return [run];
  const categories = run.map(categoryOf);
  return splitAtBestCut(run, () => {
    const times = new Tally();
    return (position, duration) => {
      times.add(categories[position] ?? 'other', duration, position);
      return times.topic(times.leader());
    };
  });
}

/** Cuts a run once, where another app takes over; editions of one app are the same. */
export function splitDominantAppTransition(run: SessionRun): SessionRun[] {
  if (run.length < LEAST_SESSIONS) return [run];
  const families = new Map(run.map(({ appId }) => [appId, appFamily(appId)]));
  return splitAtBestCut(run, () => {
    const byApp = new Tally(appWeight);
    const byFamily = new Tally();
    let total = 0;
    return (position, duration) => {
      const appId = run[position]?.appId ?? '';
      byApp.add(appId, duration, position);
      byFamily.add(families.get(appId) ?? appId, duration, position);
      total += duration;
      const family = byFamily.topic(families.get(byApp.leader() ?? '') ?? null);
      return family && family.time >= LEAST_FAMILY_SHARE * total ? family : null;
    };
  });
}

/** What a side of a cut is mostly about, and for how long. */
interface Topic {
  name: string;
  time: number;
}

/** Takes one more session into a side of a cut and answers its topic; null when nothing prevails. */
type GrowSide = (position: number, duration: number) => Topic | null;

/**
 * Of all cuts between two topics, the one that leaves the least of either on the other's side; of
 * equals, the one whose smaller side is largest.
 */
function splitAtBestCut(run: SessionRun, startSide: () => GrowSide): SessionRun[] {
  const growRight = startSide();
  const rightTopics = new Array<Topic | null>(run.length).fill(null);
  let rightMs = 0;
  for (let position = run.length - 1; position > 0; position -= 1) {
    const duration = run[position]?.duration ?? 0;
    rightTopics[position] = growRight(position, duration);
    rightMs += duration;
  }

  const growLeft = startSide();
  let leftMs = 0;
  let bestCut = 0;
  let bestFit = 0;
  let bestBalance = 0;
  for (let cut = 1; cut < run.length; cut += 1) {
    const added = run[cut - 1]?.duration ?? 0;
    const topic = growLeft(cut - 1, added);
    leftMs += added;
    if (cut > 1) rightMs -= added;
    const balance = Math.min(leftMs, rightMs);
    const nextTopic = rightTopics[cut];
    if (!topic || !nextTopic || topic.name === nextTopic.name || balance < LEAST_SIDE_MS) continue;
    const fit = topic.time + nextTopic.time;
    if (fit < bestFit || (fit === bestFit && balance <= bestBalance)) continue;
    bestCut = cut;
    bestFit = fit;
    bestBalance = balance;
  }
  return bestCut === 0 ? [run] : [run.slice(0, bestCut), run.slice(bestCut)].filter(isRun);
}

/** Time by key, with where each key first stands in the run. */
class Tally {
  private readonly entries = new Map<string, { time: number; weight: number; first: number }>();

  constructor(private readonly weightOf: (key: string) => number = () => 1) {}

  add(key: string, time: number, position: number): void {
    const entry = this.entries.get(key);
    if (entry) {
      entry.time += time;
      entry.first = Math.min(entry.first, position);
    } else {
      this.entries.set(key, { time, weight: this.weightOf(key), first: position });
    }
  }

  topic(name: string | null): Topic | null {
    const entry = name === null ? undefined : this.entries.get(name);
    return name !== null && entry ? { name, time: entry.time } : null;
  }

  /** The key with the most time; of equals the one that stands first. */
  leader(): string | null {
    let leader: string | null = null;
    let most = 0;
    let first = Infinity;
    for (const [key, entry] of this.entries) {
      const time = entry.time * entry.weight;
      if (time < most || time === 0 || (time === most && entry.first > first)) continue;
      leader = key;
      most = time;
      first = entry.first;
    }
    return leader;
  }
}
