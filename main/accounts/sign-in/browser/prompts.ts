import type { AppPromptOptions } from '@common/prompt/records';

/** While the browser is open. */
export const WAITING_PROMPT: AppPromptOptions = {
  icon: 'browser',
  title: 'Finish signing in in your browser',
  body: "Lumivane is open in your browser. Sign in there, and you'll come back here when you're done.",
  detail: 'Closed it by mistake? Open it again. This sign-in stops waiting after 10 minutes.',
  buttons: [
    { label: 'Open browser again', kind: 'primary' },
    { label: 'Sign in here instead', kind: 'link' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 2,
};

export const OTHER_CALLBACK_PROMPT: AppPromptOptions = {
  icon: 'warning',
  title: "That isn't the sign-in this app is waiting for",
  body: 'Your browser sent back an older sign-in, so it was ignored. The current one is still waiting for you in your browser.',
  buttons: [
    { label: 'Keep waiting', kind: 'primary' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 1,
};

/** The words of the failure come on top. */
export const FAILURE_PROMPT = {
  icon: 'warning',
  buttons: [
    { label: 'Try again', kind: 'primary' },
    { label: 'Sign in in the app', kind: 'link' },
    { label: 'Close', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 2,
} satisfies Partial<AppPromptOptions>;
