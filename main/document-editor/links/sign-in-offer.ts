import type { AppPromptOptions } from '@common/prompt/records';

import { LINKS_FROM_OUTSIDE } from './asked-by';

/** Asked when a link leads to a file that no account here can open. */
export const signInOffer = (host: string | null): AppPromptOptions & { askedBy: number } => ({
  askedBy: LINKS_FROM_OUTSIDE,
  icon: 'info',
  title: `Sign in to ${host ?? 'the Lumivane site this file is on'} to edit this file`,
  body: 'The file is on a Lumivane site you are not signed in to in this app. After signing in, click Edit File again.',
  buttons: [
    { label: 'Sign in', kind: 'primary' },
    { label: 'Cancel', kind: 'secondary' },
  ],
  defaultId: 0,
  cancelId: 1,
});
