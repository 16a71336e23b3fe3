interface LoadErrorText {
  message: string;
  /** What the engine says of it, for whoever helps. */
  detail: string;
}

interface Cause {
  message: string;
  codes?: readonly number[];
  isCode?: (code: number) => boolean;
  names: readonly string[];
}

/** By the engine's error codes and their names, of which either may be missing. */
const CAUSES: readonly Cause[] = [
  {
    message:
      "Can't reach Lumivane. Check your connection — this tab reloads when you're back online.",
    codes: [-21, -100, -101, -102, -105, -106, -109, -324],
    names: [
      'ERR_INTERNET_DISCONNECTED',
      'ERR_NETWORK_CHANGED',
      'ERR_NAME_NOT_RESOLVED',
      'ERR_CONNECTION_REFUSED',
      'ERR_CONNECTION_RESET',
      'ERR_CONNECTION_CLOSED',
      'ERR_ADDRESS_UNREACHABLE',
    ],
  },
  {
    message: 'This page took too long to load. Check your connection and try again.',
    codes: [-7, -118],
    names: ['ERR_TIMED_OUT', 'ERR_CONNECTION_TIMED_OUT'],
  },
  {
    message: "Couldn't connect through your network's proxy. Check your connection.",
    codes: [-130, -131],
    names: ['ERR_PROXY'],
  },
  {
    message:
      "Couldn't make a secure connection to Lumivane. Check your computer's date and time, or ask your IT team about network filtering.",
    isCode: (code) => code === -501 || (code >= -299 && code <= -200),
    names: ['ERR_CERT', 'ERR_SSL', 'ERR_INSECURE'],
  },
];

export function tabLoadErrorText(
  code: number | null | undefined,
  description: string | null | undefined,
): LoadErrorText {
  const name = (description ?? '').replace(/^net::/, '');
  const known = Number.isFinite(code) ? Number(code) : null;
  const cause = CAUSES.find(
    ({ codes, isCode, names }) =>
      (known !== null && (codes?.includes(known) || isCode?.(known))) ||
      names.some((one) => name.includes(one)),
  );
  return {
    message: cause?.message ?? "Couldn't load this tab. Try reloading it.",
    detail: [name, known === null ? '' : `(${known})`].filter(Boolean).join(' '),
  };
}
