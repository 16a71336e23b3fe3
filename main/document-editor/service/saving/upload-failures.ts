import { isRecord } from '@common/values/is-record';

import { OUT_OF_SIGHT } from '../opening/unreadable-file';

interface Nature {
  /** Trying again by itself would meet the same refusal. */
  needsUser?: boolean;
  /** What the service said. */
  server?: string | null;
}

/** A failed upload, with the sentence that the person reads. */
export class UploadFailure extends Error {
  readonly needsUser: boolean;
  readonly server: string | null;

  constructor(message: string, { needsUser = false, server = null }: Nature = {}) {
    super(message);
    this.needsUser = needsUser;
    this.server = server;
  }
}

/** The three requests of an upload. */
type Step = 'check' | 'address' | 'version';

const PLAIN: Record<Step, string> = {
  check: "Couldn't reach Lumivane to check for newer versions, so nothing was uploaded.",
  address: "Lumivane couldn't prepare the upload.",
  version: "Lumivane didn't save the new version.",
};

export function refusalOf(
  step: Step,
  status: number,
  accountLabel: string,
  answer?: unknown,
): UploadFailure {
  const server = messageIn(answer);
  const forUser = (message: string): UploadFailure =>
    new UploadFailure(message, { needsUser: true, server });
  if (status === 401) {
    return forUser(
      `Your sign-in to ${accountLabel} has expired. Sign in again in this app, then click Upload.`,
    );
  }
  if (step === 'check' && (status === 403 || status === 404)) return forUser(OUT_OF_SIGHT);
  if (step === 'address' && status === 403) {
    return forUser('Lumivane refused the upload. Check you can still add files to this project.');
  }
  if (step === 'version' && [403, 409, 423].includes(status)) {
    const isLocked = status === 423 || /lock/i.test(server ?? '');
    return forUser(
      isLocked
        ? 'Lumivane refused the new version: someone else has the file locked.'
        : 'Lumivane refused the new version. Check you can still add versions to this file, then click Upload.',
    );
  }
  return new UploadFailure(PLAIN[step], { server });
}

function messageIn(answer: unknown): string | null {
  if (!isRecord(answer)) return null;
  const first: unknown = Array.isArray(answer.errors) ? answer.errors[0] : null;
  const texts = [answer.MESSAGE, answer.message, isRecord(first) ? first.detail : null];
  return texts.find((text): text is string => typeof text === 'string' && text !== '') ?? null;
}
