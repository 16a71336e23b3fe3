import { TYPED_INPUT_QUESTION } from '@common/shell/typed-input';
import type { BrowserWindow, WebContents } from 'electron';
import { showAppPrompt } from './prompt';
import { withinTime } from './time-limit';

/** A page that hangs has no say, and neither has one that goes elsewhere meanwhile. A slow one has. */
const ANSWER_LIMIT_MS = 3000;
const QUIT = 0;

/** Whether the page says yes to a script that asks it something. */
export async function saysYes(page: WebContents, script: string): Promise<boolean> {
  if (page.isDestroyed() || page.isCrashed()) return false;
  let answer = false;
  const ask = async ({ mainFrame }: WebContents): Promise<void> => {
    // Its site hasn't sent anything yet: nobody has typed there, and nothing would answer.
    if (mainFrame.url === '') return;
    answer = (await mainFrame.executeJavaScript(script)) === true;
  };
  await withinTime(ask(page), ANSWER_LIMIT_MS).catch(() => undefined);
  return answer;
}

/** Whether a page of the app's own holds what somebody typed in a dialog (`hold-typed-input.ts` of the pages). */
export const holdsTypedInput = (page: WebContents): Promise<boolean> =>
  saysYes(
    page,
    `!window.dispatchEvent(new Event(${JSON.stringify(TYPED_INPUT_QUESTION)}, { cancelable: true }))`,
  );

/** Asks somebody who quits. `place` tells where they typed. */
export async function mayLoseTyped(place: string, parent: BrowserWindow | null): Promise<boolean> {
  const answer = await showAppPrompt({
    icon: 'question',
    title: 'Quit without saving?',
    body: `What you typed on ${place} may not be saved.`,
    buttons: [
      { label: 'Quit', kind: 'danger' },
      { label: 'Cancel', kind: 'secondary' },
    ],
    defaultId: 1,
    cancelId: 1,
    urgent: true,
    parent,
  });
  return answer === QUIT;
}
