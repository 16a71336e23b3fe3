import { afterEach } from 'vitest';
import { takeSaid, warningsSince } from './said';

const INTRODUCTION = 'The app said meanwhile:';

/** Vitest loads this before each file of browser tests: a failure tells what the app said. */
afterEach(({ task }) => {
  const said = takeSaid();
  const { errors = [], startTime = 0 } = task.result ?? {};
  if (errors.length === 0) return;
  const told = [...said, ...warningsSince(new Date(startTime))].join('\n');
  for (const error of errors) {
    // Those of an earlier try have it.
    if (!error.message.includes(INTRODUCTION)) error.message += `\n\n${INTRODUCTION}\n${told}`;
  }
});
