import type { AccountRecord } from '@common/accounts/records';

import type { EditorTiming } from './timing';

/** Everything in a hurry, in the product's order of events. */
export const QUICK: EditorTiming = {
  stabilityMs: 60,
  missingGraceMs: 400,
  activityDelayMs: 40,
  busyPauseMs: 80,
  holdPauseMs: 100,
  answerPauseMs: 50,
  answerLimitMs: 400,
  readingMs: 400,
  retryMs: [200, 400, 800],
};

export const MAIN_ACCOUNT: AccountRecord = {
  _id: '1',
  uuid: 'account-1',
  account: {
    installation: {
      id: 1,
      name: 'Acme',
      url: 'https://acme.lumivane.example/',
      apiEndPoint: 'https://acme.lumivane.example/',
      region: 'EU',
      code: '',
    },
    user: { id: 101, firstName: 'Nora', lastName: 'Lindqvist', email: '', avatar: '' },
    EU: true,
  },
};
