import { editability, safeFileName } from '../../files/file-names';
import type { FileRecord } from '../../files/file-record';

const LARGEST_BYTES = 262_144_000;

type Refused = Extract<ReturnType<typeof editability>, { ok: false }>;

/** Why files of a type aren't opened. */
const TYPE_MESSAGES: Record<Refused['reason'], (extension: string) => string> = {
  archive: () => "Archives can't be edited. Download it from Lumivane instead.",
  blocked: (extension) =>
    `.${extension} files can run programs on your computer, so the Document Editor never opens them.`,
};

interface Refusal {
  title: string;
  message: string;
  /** What the caller is told. */
  error: string;
  /** Set when it is for the file's type. */
  extension?: string;
}

/** Why a file is never opened here; null when it may be. */
export function refusalOf(file: FileRecord, virusFound: boolean): Refusal | null {
  const { name, downloadURL, size } = file;
  if (virusFound) {
    const message = 'Lumivane flagged it as containing a virus.';
    return { title: `${name} wasn't opened`, message, error: 'virus' };
  }
  const type = [name, safeFileName(name)].map(editability).find(isRefused);
  if (type) {
    const { reason, extension } = type;
    const message = TYPE_MESSAGES[reason](extension);
    return { title: `${name} wasn't opened`, message, error: reason, extension };
  }
  if (!downloadURL) {
    const message = 'It may be stored outside Lumivane.';
    return { title: `${name} can't be downloaded`, message, error: 'no download url' };
  }
  if (size > LARGEST_BYTES) {
    const message =
      "Files over 250 MB can't be uploaded from this app. Download it from Lumivane instead.";
    return { title: `${name} is too big to edit here`, message, error: 'too large' };
  }
  return null;
}

const isRefused = (answer: ReturnType<typeof editability>): answer is Refused => !answer.ok;
