/** Where a running desktop can be reached. Whoever knows the token controls the app. */
export interface DesktopAddress {
  port: number;
  token: string;
  /** The process of the app, which leads a group with its browser. */
  pid: number;
}

/** Holds the token of the run that this one follows, so that an open view finds it again. */
export const TOKEN_VARIABLE = 'LUMIVANE_DESKTOP_TOKEN';

/** Names the line on standard output that carries the address. */
export const ADDRESS_KEY = 'lumivaneDesktop';

/** Tells whoever launched the app, and nobody else. */
export function publishAddress(address: DesktopAddress): void {
  process.stdout.write(`${JSON.stringify({ [ADDRESS_KEY]: address })}\n`);
}

/** Undefined for any other line of output. */
export function readAddressLine(line: string): DesktopAddress | undefined {
  if (!line.startsWith(`{"${ADDRESS_KEY}"`)) return undefined;
  const parsed = JSON.parse(line) as Record<string, DesktopAddress | undefined>;
  return parsed[ADDRESS_KEY];
}
