import type { Fault, FaultRule } from './rules';
import type { FaultSwitchboard } from './switchboard';

const refusal = (status: number, message: string): Fault => ({
  answer: { status, body: { MESSAGE: message } },
});

/** What a person can watch the app cope with: [label, what becomes of each request]. */
export const TROUBLES = {
  unavailable: ['Answers 503', refusal(503, 'The service is being repaired')],
  'signed-out': ['Answers 401', refusal(401, 'Please sign in')],
  limited: ['Answers 429', refusal(429, 'Too many requests')],
  refusing: ['Refuses changes', refusal(403, 'You are not allowed to do that')],
  slow: ['Takes 5 seconds', { delayMs: 5000 }],
  held: ['Holds its answers', { instead: 'hold' }],
  dropped: ['Saves, but never answers', { instead: 'close', stored: true }],
} satisfies Record<string, [label: string, fault: Fault]>;

type TroubleName = keyof typeof TROUBLES;

export const isTroubleName = (name: string): name is TroubleName => Object.hasOwn(TROUBLES, name);

/** Only the API, whose paths these are: the pages with the switches go on. */
const PATHS = ['*.json', '/ai-assistant/*'];
const WRITES = ['POST', 'PUT', 'PATCH', 'DELETE'];
/** Those that let people read on. */
const HITS_WRITES: TroubleName[] = ['refusing', 'dropped'];

function rulesOf(name: TroubleName, host: string): FaultRule[] {
  const [, fault] = TROUBLES[name];
  const methods = HITS_WRITES.includes(name) ? WRITES : [undefined];
  return PATHS.flatMap((path) =>
    methods.map((method) => ({ host, method, path, label: name, fault })),
  );
}

export function troubleAt(faults: FaultSwitchboard, host: string): TroubleName | undefined {
  const label = faults.rules().find((rule) => rule.host === host && rule.label)?.label;
  return label && isTroubleName(label) ? label : undefined;
}

/** One trouble at a time; undefined = the site works again, and what it held back goes out. */
export function setTrouble(
  faults: FaultSwitchboard,
  host: string,
  name: TroubleName | undefined,
): void {
  faults.removeWhere((rule) => rule.host === host && rule.label !== undefined);
  for (const rule of name ? rulesOf(name, host) : []) faults.add(rule);
}
