/** A notification that a page hands over to the app. */
export interface RelayedNotification {
  title: string;
  body: string;
  silent: boolean;
  /** An https address; empty without a sender's picture. */
  avatar: string;
}

export type GateReport =
  | { clicked: true }
  | {
      clicked: false;
      decision: { shown: boolean; reason: string; active: boolean; title: string };
      relay: RelayedNotification | null;
    };

const REASONS = [
  'through-app',
  'shown',
  'claimed-elsewhere',
  'inactive-tab',
  'shown-sw',
  'suppressed-sw',
];

/** Reads a line of the notification gate. The page could have written anything else: null. */
export function readGateReport(report: string): GateReport | null {
  const line = parseFields(report);
  if (line.clicked === true) return { clicked: true };
  const reason = REASONS.find((known) => known === line.reason);
  if (!reason) return null;
  const decision = {
    shown: line.shown === true,
    reason,
    active: line.active === true,
    title: textOf(line.title, 80),
  };
  const relay = reason === 'through-app' && line.relay ? readRelay(Object(line.relay)) : null;
  return { clicked: false, decision, relay };
}

type Fields = Record<string, unknown>;

function readRelay({ title, body, silent, avatar }: Fields): RelayedNotification {
  const address = textOf(avatar, 2048);
  return {
    title: textOf(title, 200),
    body: textOf(body, 500),
    silent: silent === true,
    avatar: /^https:\/\//i.test(address) ? address : '',
  };
}

function parseFields(text: string): Fields {
  try {
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}

const textOf = (value: unknown, maxLength: number): string =>
  typeof value === 'string' ? value.slice(0, maxLength) : '';
