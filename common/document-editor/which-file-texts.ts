import type { LockedFileChoice } from './records';

/** What is asked when a link may mean one of several files. */
export const WHICH_FILE_TEXTS: Record<
  LockedFileChoice['kind'],
  Pick<LockedFileChoice, 'title' | 'message'>
> = {
  fresh: {
    title: 'Which file did you click Edit File on?',
    message: 'You locked more than one file just now.',
  },
  older: {
    title: 'Which file should open?',
    message:
      "Lumivane didn't say which file you clicked, and nothing was locked just now. These are files you have locked.",
  },
};
