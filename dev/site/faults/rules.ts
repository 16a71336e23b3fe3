/** Makes matching requests go wrong. All its parts may be combined. */
export interface FaultRule {
  host?: string;
  method?: string;
  /** Whole path; "*" stands for any text. */
  path?: string;
  /** Parameters that the address has to carry. */
  query?: Record<string, string>;
  /** Text that the body has to hold. */
  bodyHolds?: string;
  /** Lets that many matching requests pass first. */
  skip?: number;
  /** Hits that many requests, then rests; every one when left out. */
  times?: number;
  fault: Fault;
  /** Names a rule that a person switched on in the pages. */
  label?: string;
}

export interface Fault {
  /** Waits before the request is handled. */
  delayMs?: number;
  /**
   * Answers this in place of the real answer. Nothing is stored then, unless `stored` is true.
   */
  answer?: {
    status?: number;
    reason?: string;
    headers?: Record<string, string>;
    /** Records and lists go out as JSON, text as it is. */
    body?: unknown;
  };
  /** Parameters that the site overlooks, such as "searchTerm" or "page". */
  ignoreQuery?: string[];
  /** Whether the request's change is stored before the fault shows. */
  stored?: boolean;
  /** Changes the real JSON answer, as a merge patch: null takes a field out. */
  merge?: Record<string, unknown>;
  /** Response headers that are left out. */
  dropHeaders?: string[];
  /** Response headers that are set, over the real ones. */
  headers?: Record<string, string>;
  /** "hold" answers only when the rule is released; "close" ends the connection without an answer. */
  instead?: 'hold' | 'close';
  /** Announces the whole body, sends that many bytes and ends the connection. */
  cutBodyAt?: number;
  /** Sends the body in small pieces. */
  trickle?: { bytes: number; everyMs: number };
}
