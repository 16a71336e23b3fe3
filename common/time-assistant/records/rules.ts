export type RuleField = 'any' | 'title' | 'app' | 'site' | 'calendar';

export type RuleMatchType = 'contains' | 'containsAny' | 'regex';

/** Fills in project and task; of an account's rules the first match wins. */
export interface GuessRule {
  /** Null until the rule is stored. */
  id: string | null;
  accountUuid: string;
  name: string;
  enabled: boolean;
  field: RuleField;
  matchType: RuleMatchType;
  /** For "containsAny" one word a line. */
  pattern: string;
  target: {
    projectId: string | null;
    projectName: string | null;
    taskId: string | null;
    taskName: string | null;
  };
  /** No days mean every day, empty times any time. */
  schedule: { days: number[]; from: string; to: string };
  createdAt: number | null;
  updatedAt: number | null;
}

export interface RulePreview {
  matches: number;
  wins: number;
  error: string | null;
  /** The rule ran out of its time budget. */
  slow: boolean;
  calendar: boolean;
}
