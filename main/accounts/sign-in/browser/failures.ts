interface FailureMessage {
  title: string;
  body: string;
}

const FAILURES = {
  expired: {
    title: 'The browser sign-in timed out',
    body: "It wasn't finished within 10 minutes. Try again, or sign in here in the app.",
  },
  replayed: {
    title: 'That sign-in has already been used',
    body: 'This app has already finished that sign-in, so nothing was changed.',
  },
  cancelled: {
    title: 'That sign-in was cancelled',
    body: 'You cancelled it in the app, so it was ignored. Try again to sign in.',
  },
  'consent-denied': {
    title: 'Sign-in was cancelled in the browser',
    body: "Lumivane Desktop wasn't given access to your account. Try again, or sign in here in the app.",
  },
  'browser-error': {
    title: "Lumivane couldn't sign you in",
    body: 'The browser sign-in ended with an error. Try again, or sign in here in the app.',
  },
  'code-rejected': {
    title: 'That sign-in has expired',
    body: 'The code from your browser was already used or is out of date. Try again.',
  },
  'client-rejected': {
    title: "Browser sign-in isn't working in this version",
    body: "Lumivane didn't accept this app's sign-in details. Sign in here in the app instead.",
  },
  'authenticate-refused': {
    title: "Lumivane won't open a session for this app yet",
    body: "You signed in, but Lumivane hasn't turned on browser sign-in for Lumivane Desktop. Sign in here in the app instead.",
  },
  'authenticate-failed': {
    title: "Couldn't finish signing in",
    body: "You signed in, but the session couldn't be set up in this app. Try again, or sign in here in the app.",
  },
  'bad-installation': {
    title: "Lumivane sent back a site this app can't use",
    body: 'For your safety, nothing was saved. Sign in here in the app instead.',
  },
  'bad-response': {
    title: "Lumivane sent back an answer this app couldn't read",
    body: 'Nothing was saved. Try again, or sign in here in the app.',
  },
  network: {
    title: "Couldn't reach Lumivane",
    body: 'Check your internet connection, then try again.',
  },
  'account-unreadable': {
    title: 'Could not finish adding the account',
    body: "Signed in, but the account details couldn't be read. Try again, or sign in here in the app.",
  },
  'no-window': {
    title: 'Could not finish adding the account',
    body: 'Signed in, but there was no window to add the account to. Try again.',
  },
  'scheme-unavailable': {
    title: "Your browser can't hand the sign-in back to this app",
    body: "This computer didn't let Lumivane Desktop open lumivane:// links. Sign in here in the app instead.",
  },
  'browser-failed': {
    title: "Couldn't open your browser",
    body: 'Try again, or sign in here in the app.',
  },
  unexpected: {
    title: "The browser sign-in didn't finish",
    body: 'Something went wrong. Try again, or sign in here in the app.',
  },
} as const satisfies Record<string, FailureMessage>;

/** "exchange-failed" has no words of its own: it shows those of "unexpected". */
export type FailureCode = keyof typeof FAILURES | 'exchange-failed';

export function failureMessage(code: FailureCode): FailureMessage {
  return FAILURES[code === 'exchange-failed' ? 'unexpected' : code];
}

export function browserErrorDetail(description: string): string | undefined {
  return description ? `Lumivane said: “${description}”` : undefined;
}
