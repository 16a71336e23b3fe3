import { afterEach } from 'vitest';
import { takeSaid } from './said';

/** Vitest loads this before each file of browser tests: a failure tells what the app said. */
afterEach(({ task }) => {
  const said = takeSaid().join('\n');
  for (const error of task.result?.errors ?? []) {
    if (!error.message.includes(said)) error.message += `\n\nThe app said meanwhile:\n${said}`;
  }
});
