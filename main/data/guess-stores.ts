interface TabVisit {
  accountUuid: string | null;
  url: string | null;
  title: string;
}

/** What the Time Assistant remembers to guess projects, as far as account and day changes reach. */
export interface ProjectGuessStore {
  /** The tab in front shows something else. A tab of the app's own kind has no account and address. */
  recordVisit(visit: TabVisit): void;
  moveAccount(from: string, to: string): void;
  deleteAccount(accountUuid: string): void;
  /** Forgets an account's tab visits from one time up to another and answers their number. */
  forgetVisits(accountUuid: string, from: number, to: number): Promise<number>;
  clear(): Promise<void>;
  flush(): Promise<void>;
}

/** The rules that users made to assign projects. */
export interface GuessRulesStore {
  moveAccount(from: string, to: string): Promise<void>;
  deleteAccount(accountUuid: string): Promise<void>;
  flush(): Promise<void>;
}

/** Nothing is guessed yet, so there is nothing to keep. */
export const noGuesses: ProjectGuessStore = {
  recordVisit: () => undefined,
  moveAccount: () => undefined,
  deleteAccount: () => undefined,
  forgetVisits: () => Promise.resolve(0),
  clear: () => Promise.resolve(),
  flush: () => Promise.resolve(),
};

/** No rules can be made yet. */
export const noRules: GuessRulesStore = {
  moveAccount: () => Promise.resolve(),
  deleteAccount: () => Promise.resolve(),
  flush: () => Promise.resolve(),
};
