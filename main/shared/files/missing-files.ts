import { errorCode } from './busy-files';

/** The answer of an action on a file or folder, or another one when there is none at its path. */
export async function ifMissing<Result, Other>(
  action: Promise<Result>,
  other: Other,
): Promise<Result | Other> {
  try {
    return await action;
  } catch (error) {
    if (errorCode(error) === 'ENOENT') return other;
    throw error;
  }
}
