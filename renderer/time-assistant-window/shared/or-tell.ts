import { useToasts } from '@shared/kit/dialogs/useToasts';

/** Takes a step that the person asked for, and tells them when it fails. Answers whether it came off. */
export async function orTell(
  step: Promise<unknown>,
  logText: string,
  sentence: string,
): Promise<boolean> {
  try {
    await step;
    return true;
  } catch (error) {
    console.error(logText, error);
    useToasts().error(sentence);
    return false;
  }
}
