import type { SignInCallback } from './callback';
import { createSignInSecrets, statesEqual, type SignInSecrets } from './secrets';

const REMEMBERED_ENDS = 20;

interface PendingSignIn extends SignInSecrets {
  id: number;
  startedAt: number;
  expiresAt: number;
}

type SignInEnd = 'used' | 'expired' | 'cancelled' | 'handed-off';

/** What came back for the sign-in that waits. */
export type ExpectedAnswer =
  | { outcome: 'accepted'; code: string; codeVerifier: string }
  | { outcome: 'browser-error'; error: string; description: string };

export interface RefusedCallback {
  outcome: 'expired' | 'replayed' | 'cancelled' | 'handed-off' | 'stale' | 'invalid';
  /** Another sign-in still waits for its own callback. */
  stillPending: boolean;
}

/**
 * The one sign-in that may be completed, and how the last ones ended, so that a late callback can be
 * told apart from a foreign one.
 */
export class PendingSignIns {
  #current: PendingSignIn | null = null;
  #lastId = 0;
  readonly #ends = new Map<string, SignInEnd>();

  get current(): PendingSignIn | null {
    return this.#current;
  }

  /** Takes the place of a sign-in that still waits. */
  start(ttlMs: number): PendingSignIn {
    this.finish('cancelled');
    const startedAt = Date.now();
    this.#lastId += 1;
    this.#current = {
      id: this.#lastId,
      ...createSignInSecrets(),
      startedAt,
      expiresAt: startedAt + ttlMs,
    };
    return this.#current;
  }

  finish(end: SignInEnd): void {
    if (!this.#current) return;
    this.#ends.set(this.#current.state, end);
    this.#current = null;
    for (const state of this.#ends.keys()) {
      if (this.#ends.size <= REMEMBERED_ENDS) break;
      this.#ends.delete(state);
    }
  }

  expireWhenDue(): void {
    if (this.#current && Date.now() >= this.#current.expiresAt) this.finish('expired');
  }

  accept(callback: SignInCallback): ExpectedAnswer | RefusedCallback {
    this.expireWhenDue();
    const { current } = this;
    if (current && callback.kind !== 'invalid' && statesEqual(callback.state, current.state)) {
      this.finish('used');
      if (callback.kind === 'code') {
        return { outcome: 'accepted', code: callback.code, codeVerifier: current.codeVerifier };
      }
      const { error, description } = callback;
      return { outcome: 'browser-error', error, description };
    }
    const stillPending = current !== null;
    const end = callback.state === null ? undefined : this.#ends.get(callback.state);
    if (end) return { outcome: end === 'used' ? 'replayed' : end, stillPending };
    return { outcome: callback.kind === 'invalid' ? 'invalid' : 'stale', stillPending };
  }
}
