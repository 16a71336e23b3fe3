import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';

const KEPT_LINES = 10;
const KEPT_CHARACTERS = 2000;

/** Its last words may come a little after its end, or never when a helper of its lives on. */
const LAST_WORDS_MS = 500;

/** Settles with the browser's first answer; fails with its last words when it ends before. */
export async function untilStarted(
  browser: ChildProcess,
  firstAnswer: Promise<unknown>,
): Promise<void> {
  let said = '';
  const listen = (text: string): void => {
    said = (said + text).slice(-KEPT_CHARACTERS);
  };
  browser.stderr?.setEncoding('utf8').on('data', listen);
  const ended = new Promise<string>((resolve) => {
    browser.once('error', (error) => resolve(error.message));
    browser.once('exit', (code, signal) => {
      const end = signal ? `ended by ${signal}` : `ended with code ${code}`;
      const lastWords = Promise.race([once(browser, 'close'), pause(LAST_WORDS_MS)]);
      void lastWords.then(() => resolve(end));
    });
  });
  const answered = firstAnswer.then(
    () => undefined,
    () => ended,
  );
  const failure = await Promise.race([answered, ended]);
  // It goes on talking, and would wait for somebody to read it.
  browser.stderr?.off('data', listen).resume();
  if (failure === undefined) return;
  throw new Error(
    [
      `Chromium did not start: ${browser.spawnfile} ${failure}`,
      ...said.trim().split('\n').slice(-KEPT_LINES),
      'LUMIVANE_CHROMIUM can name another program.',
    ]
      .filter(Boolean)
      .join('\n'),
  );
}
