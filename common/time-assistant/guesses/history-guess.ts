import { friendlyAppName, normalizeAppId } from '../catalogue/apps';
import type { ActivitySession } from '../records/activity';
import type { GuessMemoryEntry, ProjectGuess, WorkFeature } from '../records/guesses';
import type { LogTarget } from '../records/suggestions';
import { cleanDisplayTitle } from '../titles/display-title';
import { LIMITS } from './limits';
import { timeByWindow } from './windows';

type FeatureKind = 'title' | 'domain' | 'app';

/** How much a shared feature says, and how many of a kind are kept. */
const KINDS: readonly { kind: FeatureKind; worth: number; count: number }[] = [
  { kind: 'title', worth: 1, count: 6 },
  { kind: 'domain', worth: 0.6, count: 2 },
  { kind: 'app', worth: 0.3, count: 2 },
];

const featureKind = (key: string): string => key.slice(0, key.indexOf(':'));

/** What a piece of work was done in: its apps, sites and window titles, by their share of the time. */
export function blockFeatures(sessions: readonly ActivitySession[]): WorkFeature[] {
  const features = new Map<string, WorkFeature>();
  let total = 0;
  const add = (key: string, ms: number, label: string): void => {
    const feature = features.get(key) ?? { key, weight: 0, label };
    features.set(key, feature);
    feature.weight += ms;
  };
  for (const { ms, appName, windowTitle, urlBucket, ...window } of timeByWindow(sessions)) {
    total += ms;
    const appId = window.appId || normalizeAppId(appName);
    add(`app:${appId}`, ms, appName ? friendlyAppName(appName) : appId);
    if (urlBucket) add(`domain:${urlBucket.toLowerCase()}`, ms, urlBucket);
    const title = cleanDisplayTitle(windowTitle, appName, appId, urlBucket);
    const plain = plainTitle(title);
    if (plain.length >= 3) add(`title:${appId}:${plain}`, ms, title);
  }
  const heaviest = [...features.values()]
    .map((feature) => ({ ...feature, weight: feature.weight / total }))
    .sort((one, other) => other.weight - one.weight);
  return KINDS.flatMap(({ kind, count }) =>
    heaviest.filter(({ key }) => featureKind(key) === kind).slice(0, count),
  ).slice(0, LIMITS.memoryKeysPerEntry);
}

/** Titles that differ only in a number, such as a page or a ticket, are alike. */
const plainTitle = (title: string): string =>
  title
    .toLowerCase()
    .replace(/\d+/g, '#')
    .replace(/\s{2,}|[^\S ]/g, ' ')
    .trim();

/** What to remember of a suggestion that has a project. */
export function memoryEntryFor({
  accountUuid,
  suggestionId,
  sessions,
  target,
  at = Date.now(),
}: {
  accountUuid: string | null;
  suggestionId: string | null;
  sessions: readonly ActivitySession[];
  target: Partial<LogTarget> | null | undefined;
  at?: number;
}): GuessMemoryEntry | null {
  if (!accountUuid || !suggestionId || !target?.projectId) return null;
  const keys = blockFeatures(sessions);
  if (keys.length === 0) return null;
  return {
    accountUuid,
    suggestionId,
    keys,
    projectId: String(target.projectId),
    projectName: target.projectName ?? null,
    taskId: target.taskId ? String(target.taskId) : null,
    taskName: target.taskName ?? null,
    at,
  };
}

const HALF_LIFE_MS = 60 * 86_400_000;
const LEAST_SCORE = 0.35;
/** How far ahead of the next one a project must be. */
const CLEAR_LEAD = 1.25;

/** Remembered work on one task or project that shares features with the work in question. */
interface LikeWork {
  newest: GuessMemoryEntry;
  /** The highest ones, best first. */
  scores: number[];
  /** What the likest one shares most. */
  strongest: WorkFeature;
}

/** Three good matches say as much as twenty. */
const COUNTED_SCORES = 3;

interface MemoryIndex {
  /** Who has a feature, by the place in the memory, and how much of the time it took. */
  holders: Map<string, { place: number; weight: number }[]>;
  /** The project and task of each place. */
  targets: string[];
}

/** One memory serves all suggestions of a day. */
const indexes = new WeakMap<readonly GuessMemoryEntry[], MemoryIndex>();

function indexOf(memory: readonly GuessMemoryEntry[]): MemoryIndex {
  const known = indexes.get(memory);
  if (known) return known;
  const holders: MemoryIndex['holders'] = new Map();
  for (const [place, { keys }] of memory.entries()) {
    for (const { key, weight } of keys) {
      const list = holders.get(key);
      if (list) list.push({ place, weight });
      else holders.set(key, [{ place, weight }]);
    }
  }
  const targets = memory.map(({ projectId, taskId }) => `${projectId}:${taskId ?? ''}`);
  const index = { holders, targets };
  indexes.set(memory, index);
  return index;
}

interface HistoryQuestion {
  features: readonly WorkFeature[];
  memory: readonly GuessMemoryEntry[];
  accountUuid: string | null;
  excludeSuggestionId?: string | null;
  now: number;
}

/** The project of earlier work that looks alike. */
export function guessFromHistory(question: HistoryQuestion): ProjectGuess | null {
  if (!question.accountUuid || question.features.length === 0) return null;
  const [best, next] = findAlike(question)
    .map((work) => ({ ...work, score: work.scores.reduce((sum, score) => sum + score) }))
    .sort((one, other) => other.score - one.score);
  const isClear =
    best && best.score >= LEAST_SCORE && best.score >= CLEAR_LEAD * (next?.score ?? 0);
  if (!isClear) return null;
  const { projectId, projectName, taskId, taskName } = best.newest;
  const reason = historyReason(best.strongest);
  return { source: 'history', projectId, projectName, taskId, taskName, score: best.score, reason };
}

/** The remembered work that shares a feature, scored by how much it shares and how old it is. */
function findAlike(question: HistoryQuestion): LikeWork[] {
  const { features, memory, accountUuid, excludeSuggestionId = null, now } = question;
  const { holders, targets } = indexOf(memory);
  const scores = new Float64Array(memory.length);
  const largestShares = new Float64Array(memory.length);
  const strongest = new Array<WorkFeature | undefined>(memory.length);
  for (const feature of features) {
    const worth = KINDS.find(({ kind }) => kind === featureKind(feature.key))?.worth ?? 0;
    for (const { place, weight } of holders.get(feature.key) ?? []) {
      const share = Math.min(feature.weight, weight) * worth;
      scores[place] = (scores[place] ?? 0) + share;
      if (share <= (largestShares[place] ?? 0)) continue;
      largestShares[place] = share;
      strongest[place] = feature;
    }
  }
  const alike = new Map<string, LikeWork>();
  for (const [place, entry] of memory.entries()) {
    const feature = strongest[place];
    const isOther = entry.accountUuid === accountUuid && entry.suggestionId !== excludeSuggestionId;
    if (!feature || !isOther || !entry.projectId) continue;
    const age = Math.max(0, now - (entry.at || now));
    const score = (scores[place] ?? 0) * 0.5 ** (age / HALF_LIFE_MS);
    const target = targets[place] ?? '';
    const work = alike.get(target);
    if (work) addTo(work, { entry, score, feature });
    else alike.set(target, { newest: entry, scores: [score], strongest: feature });
  }
  return [...alike.values()];
}

function addTo(
  work: LikeWork,
  { entry, score, feature }: { entry: GuessMemoryEntry; score: number; feature: WorkFeature },
): void {
  const { scores, newest } = work;
  if (entry.at > newest.at) work.newest = entry;
  const rank = scores.findIndex((other) => score > other);
  if (rank === 0) work.strongest = feature;
  if (rank >= 0) scores.splice(rank, 0, score);
  else scores.push(score);
  if (scores.length > COUNTED_SCORES) scores.pop();
}

function historyReason({ key, label }: WorkFeature): string {
  switch (featureKind(key)) {
    case 'title':
      return `like “${label}” before`;
    case 'domain':
      return `like earlier work on ${label}`;
    default:
      return `like earlier ${label} time`;
  }
}
