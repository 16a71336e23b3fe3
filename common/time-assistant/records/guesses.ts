export type GuessSource = 'link' | 'rule' | 'tab' | 'calendar' | 'branch' | 'history' | 'ai';

/** A proposed project or task, with a reason the user can read. */
export interface ProjectGuess {
  source: GuessSource;
  projectId: string | null;
  taskId: string | null;
  reason: string;
  projectName?: string | null;
  taskName?: string | null;
  ms?: number;
  ruleId?: string | null;
  ruleName?: string;
  pageTitle?: string | null;
  score?: number;
  matchedTitles?: string[];
  /** Set on the guess that was chosen. */
  confidence?: string;
  confidenceLabel?: string;
}

/** Where a suggestion's activity came from. */
export interface GuessSources {
  items: {
    appName: string;
    windowTitle: string;
    urlBucket: string | null;
    ms: number;
    matched: boolean;
    ruleMatched: boolean;
  }[];
  more: number;
}

/** A page of the service that was in front in the app's own tabs; `ts` alone ends the one before. */
export interface TabVisit {
  ts: number;
  accountUuid?: string;
  host?: string;
  taskId?: string | null;
  projectId?: string | null;
  title?: string | null;
}

/** What marks a piece of work: an app, a site or a window title, with its share of the time. */
export interface WorkFeature {
  key: string;
  weight: number;
  label: string;
}

/** An earlier suggestion that got a project. */
export interface GuessMemoryEntry {
  accountUuid: string;
  suggestionId: string;
  keys: WorkFeature[];
  projectId: string;
  projectName: string | null;
  taskId: string | null;
  taskName: string | null;
  at: number;
}
