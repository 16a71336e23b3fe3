import { WHICH_FILE_TEXTS } from '@common/document-editor/which-file-texts';
import type { Outcome } from '@common/shell/records';
import { whenTypingRests } from '@main/shared/typing-rest';
import { randomUUID } from 'node:crypto';

import { accountLabel } from '../../files/account-site';
import { extensionOf, withoutDirectionMarks } from '../../files/file-names';
import type { EditorDependencies } from '../dependencies';
import { failed } from '../failures';
import type { EditorState } from '../state/editor-state';
import type { LockCandidate, PickKind } from './locked-files';

const MOST_CANDIDATES = 8;
const ANSWER_LIMIT_MS = 120_000;

/** Asks in the Document Editor window which of the locked files a link meant, one link at a time. */
export class FileQuestion {
  private candidates: readonly LockCandidate[] = [];
  /** The newest one, which may still wait for a pause in the typing. */
  private latest: object | null = null;
  private answer: ((candidate: LockCandidate | null) => void) | null = null;

  constructor(
    private readonly state: EditorState,
    private readonly showWindow: EditorDependencies['showWindow'],
  ) {}

  /** Null: none of them, or no answer. */
  async ask(all: readonly LockCandidate[], kind: PickKind): Promise<LockCandidate | null> {
    this.dismiss();
    const asked = (this.latest = {});
    const comes = await whenTypingRests({ mayTakeFront: true });
    if (!comes || this.latest !== asked) return null;
    const candidates = all.slice(0, MOST_CANDIDATES);
    const accounts = new Set(candidates.map(({ account }) => account.uuid));
    return new Promise((resolve) => {
      const timer = setTimeout(() => this.dismiss(), ANSWER_LIMIT_MS);
      this.answer = (candidate) => {
        clearTimeout(timer);
        this.answer = null;
        this.state.choice = null;
        this.state.change();
        resolve(candidate);
      };
      this.state.choice = {
        requestId: randomUUID(),
        kind,
        ...WHICH_FILE_TEXTS[kind],
        showAccounts: accounts.size > 1,
        candidates: candidates.map(({ account, file }, index) => ({
          id: String(index),
          accountLabel: accountLabel(account),
          name: withoutDirectionMarks(file.name),
          extension: extensionOf(file.name),
          projectName: file.projectName,
          lockedAt: file.lockedAt,
        })),
      };
      this.candidates = candidates;
      this.state.change();
      this.showWindow({ unasked: true });
    });
  }

  choose(requestId: string, candidateId: string | null): Outcome {
    if (!this.answer || this.state.choice?.requestId !== requestId) {
      return failed('That choice has expired.');
    }
    const index = this.state.choice.candidates.findIndex(({ id }) => id === candidateId);
    this.answer(this.candidates[index] ?? null);
    return { success: true };
  }

  dismiss(): void {
    this.latest = null;
    this.answer?.(null);
  }
}
